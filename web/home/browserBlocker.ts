import { showKeltoActions } from '@/core/ui/dialogs';
import { showConnectionBlocker } from '@/driver/home/start/connectionBlocker';
import type { HomeStore } from '@/driver/home/ways';
import { loadLists } from '@/driver/home/work/homeAnswers';
import type { HomeData } from '@/driver/home/work/useHomeData';

/**
 * Says why the workday can't start. If only the directions fail to load, the driver can still open
 * the map.
 */
export async function showBrowserBlocker(
  data: HomeData,
  home: HomeStore,
  openOperation: () => void,
): Promise<void> {
  const { approved, unit, photo, trayecto, zonesError, areListsLoading } = data;
  if (approved && unit && photo && (areListsLoading || (trayecto && zonesError))) {
    return tellOfZones(data, openOperation);
  }
  // If the driver has chosen a direction here, the home shows the list in which it is marked.
  const before = home.getState().direction;
  await showConnectionBlocker(data, home);
  if (home.getState().direction !== before) home.showChoice();
  return undefined;
}

async function tellOfZones(
  { zonesError, areListsLoading }: Pick<HomeData, 'zonesError' | 'areListsLoading'>,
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
