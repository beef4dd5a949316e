/*
 * Asks for the starting direction of a trayecto and then sets both in the home at once, so a
 * cancel leaves the earlier choice as it was. An active workday keeps its trayecto, and a busy
 * home ignores the call. After an answer, the home changes first, then the zone is stored, and
 * `onChosen` runs last.
 */
import { showKeltoActions, showKeltoAlert } from '@/core/ui/dialogs';
import { haptics } from '@/device/haptics';
import type { Trayecto } from '@/driver/dispatch/trayectos/trayectos';
import type { HomeStore } from '@/driver/home/ways';
import { openDirections } from '@/driver/home/work/choices';
import type { HomeData } from '@/driver/home/work/useHomeData';
import { storeWorkZone } from '@/driver/journey/workZones';

import { NO_DIRECTIONS } from './missing';

/** Selects a trayecto, and asks in which direction the workday starts. */
export async function chooseTrayecto(
  trayecto: Trayecto,
  { active, trayecto: current, zones }: Pick<HomeData, 'active' | 'trayecto' | 'zones'>,
  home: HomeStore,
  onChosen?: () => void,
): Promise<void> {
  if (active) {
    // Choosing the current trayecto again changes nothing, so it just leads back to the home
    // without a warning.
    if (trayecto.id === current?.id) return home.show('inicio');
    return showKeltoAlert({
      title: 'Desconéctate para cambiar de trayecto',
      message: home.ways.keepsTrayecto,
      tone: 'warning',
      icon: 'swap-horizontal-outline',
    });
  }
  if (home.getState().busy) return;

  const directions = openDirections(trayecto, zones);
  if (directions.length === 0) return showKeltoAlert(NO_DIRECTIONS);
  const answer = await showKeltoActions({
    title: '¿En qué sentido comienzas?',
    message: `${trayecto.name}\nElige el destino inicial. Durante la jornada, KELTO ajustará el sentido con el GPS cuando confirme el movimiento por el corredor y no tengas compromisos activos.`,
    icon: 'swap-horizontal-outline',
    actions: [
      ...directions.map(({ id, name, zone }) => ({
        id,
        text: `Hacia ${zone.name || name}`,
        role: 'primary' as const,
        icon: ICONS[id],
      })),
      { id: 'cancel', text: 'Cancelar', icon: 'close-outline', role: 'secondary' },
    ],
  });
  // `cancel` matches no direction, so `zone` is undefined and nothing is changed.
  const zone = directions.find(({ id }) => id === answer)?.zone;
  if (!zone) return;
  home.set({ trayectoId: trayecto.id, direction: zone });
  // The home already has the direction, so a failure to store it doesn't undo the choice or hold
  // back `onChosen`.
  await storeWorkZone(zone).catch(() => undefined);
  haptics.selection();
  onChosen?.();
}

/**
 * The keys have to match the ids from `openDirections`, since each button looks up its icon by id.
 */
const ICONS = {
  OUTBOUND: 'arrow-forward-circle-outline',
  RETURN: 'return-down-back-outline',
} as const;
