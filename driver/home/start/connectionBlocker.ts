/*
 * Checks approval, unit, photo, trayecto and direction in that order, and handles only the first
 * that is missing. Approval and unit get a plain notice, since the driver can't settle them here.
 * The photo and the trayecto offer a button to their section, and a missing direction leads on to
 * the question in `chooseTrayecto`. The workday itself isn't started from here.
 */
import { showKeltoActions, showKeltoAlert } from '@/core/ui/dialogs';
import type { HomeStore } from '@/driver/home/ways';
import type { HomeData } from '@/driver/home/work/useHomeData';

import { TELL_NO_UNIT } from './missing';
import { chooseTrayecto } from './startingDirection';

/** Names the first thing that keeps the driver offline, and leads to where it is fixed. */
export async function showConnectionBlocker(data: HomeData, home: HomeStore): Promise<void> {
  // `busy` is read from the store at the time of the call, while `data` is what the last render
  // passed in.
  if (home.getState().busy || data.online) return undefined;
  // A driver who is null also ends up here, because undefined isn't true.
  if (data.driver?.approved !== true) {
    return showKeltoAlert({
      title: 'Cuenta pendiente',
      message: 'Administración debe aprobar tu cuenta antes de comenzar a operar.',
      tone: 'warning',
      icon: 'shield-checkmark-outline',
    });
  }
  if (!data.unit) return showKeltoAlert(TELL_NO_UNIT);
  if (!data.photo) {
    const answer = await showKeltoActions({
      title: 'Foto requerida',
      message:
        'Agrega tu foto de perfil para que los pasajeros puedan identificarte antes de conectarte.',
      icon: 'person-circle-outline',
      actions: [
        { id: 'profile', text: 'Ir a mi perfil', icon: 'person-outline', role: 'primary' },
        { id: 'cancel', text: 'Ahora no', icon: 'close-outline', role: 'secondary' },
      ],
    });
    if (answer === 'profile') home.show('perfil');
    return undefined;
  }
  if (!data.trayecto) {
    const answer = await showKeltoActions({
      title: 'Elige tu trayecto',
      message: 'Selecciona el recorrido que vas a cubrir antes de conectarte.',
      icon: 'map-outline',
      actions: [
        { id: 'choose', text: 'Elegir trayecto', icon: 'map-outline', role: 'primary' },
        { id: 'cancel', text: 'Cancelar', icon: 'close-outline', role: 'secondary' },
      ],
    });
    if (answer === 'choose') home.show('zonas');
    return undefined;
  }
  // A direction without `remote` counts as missing, just as in `startDay`.
  if (!data.direction?.remote) return chooseTrayecto(data.trayecto, data, home);
  return undefined;
}
