import { showKeltoActions, showKeltoAlert } from '@/core/ui/dialogs';
import type { HomeStore } from '@/driver/home/ways';
import type { Work } from '@/driver/home/work/useWork';

import { TELL_NO_UNIT } from './missing';
import { chooseTrayecto } from './startingDirection';

/** Names the first thing that keeps the driver offline, and leads to where it is fixed. */
export async function showConnectionBlocker(work: Work, home: HomeStore): Promise<void> {
  if (home.getState().busy || work.online) return undefined;
  if (work.driver?.approved !== true) {
    return showKeltoAlert({
      title: 'Cuenta pendiente',
      message: 'Administración debe aprobar tu cuenta antes de comenzar a operar.',
      tone: 'warning',
      icon: 'shield-checkmark-outline',
    });
  }
  if (!work.unit) return showKeltoAlert(TELL_NO_UNIT);
  if (!work.photo) {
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
  if (!work.trayecto) {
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
  if (!work.direction?.remote) return chooseTrayecto(work.trayecto, work, home);
  return undefined;
}
