import { showKeltoActions } from '@/core/ui/dialogs';
import { showConnectionBlocker } from '@/driver/home/start/connectionBlocker';
import { loadZones } from '@/driver/home/work/homeAnswers';
import type { HomeStore } from '@/driver/home/work/homeStore';
import type { Work } from '@/driver/home/work/useWork';

let isOpen = false;

/** Says what keeps the day from beginning; directions that can't be read don't bar the way to the map. */
export async function showBrowserBlocker(
  work: Work,
  home: HomeStore,
  openOperation: () => void,
): Promise<void> {
  if (isOpen) return;
  isOpen = true;
  try {
    const { approved, unit, photo, trayecto, zonesError, areZonesLoading } = work;
    const mayWork = approved && unit && photo && trayecto;
    if (mayWork && (zonesError || areZonesLoading)) await tellOfZones(work, openOperation);
    else await choose(work, home);
  } finally {
    isOpen = false;
  }
}

/** The list shows what has been chosen here. */
async function choose(work: Work, home: HomeStore): Promise<void> {
  const before = home.getState().direction;
  await showConnectionBlocker(work, home);
  if (home.getState().direction !== before) home.show('zonas');
}

async function tellOfZones(
  { zonesError, areZonesLoading }: Pick<Work, 'zonesError' | 'areZonesLoading'>,
  openOperation: () => void,
): Promise<void> {
  const answer = await showKeltoActions({
    title: areZonesLoading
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
  if (answer === 'retry') await loadZones();
  if (answer === 'map') openOperation();
}
