import { showKeltoActions } from '@/core/ui/dialogs';
import { showConnectionBlocker } from '@/driver/home/start/connectionBlocker';
import type { HomeStore } from '@/driver/home/ways';
import { loadLists } from '@/driver/home/work/homeAnswers';
import type { Work } from '@/driver/home/work/useWork';

/**
 * Says why the workday can't start. If only the directions fail to load, the driver can still open
 * the map.
 */
export async function showBrowserBlocker(
  work: Work,
  home: HomeStore,
  openOperation: () => void,
): Promise<void> {
  const { approved, unit, photo, trayecto, zonesError, areListsLoading } = work;
  if (approved && unit && photo && (areListsLoading || (trayecto && zonesError))) {
    return tellOfZones(work, openOperation);
  }
  // If the driver has chosen a direction here, the home shows the list in which it is marked.
  const before = home.getState().direction;
  await showConnectionBlocker(work, home);
  if (home.getState().direction !== before) home.showChoice();
  return undefined;
}

async function tellOfZones(
  { zonesError, areListsLoading }: Pick<Work, 'zonesError' | 'areListsLoading'>,
  openOperation: () => void,
): Promise<void> {
  const answer = await showKeltoActions({
    title: areListsLoading
      ? 'Consultando zonas operativas'
      : 'No pudimos consultar las zonas operativas',
    message: zonesError || 'Espera a que el servidor confirme los sentidos autorizados.',
    icon: 'cloud-offline-outline',
    actions: [
      { id: 'retry', text: 'Reintentar', icon: 'refresh-outline', role: 'primary' },
      { id: 'map', text: 'Abrir mapa', icon: 'map-outline', role: 'secondary' },
      { id: 'cancel', text: 'Cerrar', icon: 'close-outline', role: 'secondary' },
    ],
  });
  if (answer === 'retry') await loadLists();
  if (answer === 'map') openOperation();
}
