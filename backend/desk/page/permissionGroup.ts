import type { PermissionState } from '@/device/simulated/permission';

import { choice, element, group, select, showChoice } from './elements';
import { controls, follow } from './phone';

const STATES: { value: PermissionState; text: string }[] = [
  { value: 'undetermined', text: 'Sin decidir' },
  { value: 'granted', text: 'Permitido' },
  { value: 'denied', text: 'Negado una vez' },
  { value: 'blocked', text: 'Bloqueado' },
];

/** The phone's settings, where a hand can also take an answer back. */
export function permissionGroup(): HTMLElement {
  const permission = (set: (state: PermissionState) => void) =>
    select(STATES, 'undetermined', (value) => set(value as PermissionState));

  const place = permission((state) =>
    // The phone allows nothing in the background that it refuses on the screen.
    controls('location')?.setPermission(
      state,
      state === 'granted' ? (always.value as PermissionState) : 'undetermined',
    ),
  );
  const always = permission((state) => controls('location')?.setPermission('granted', state));
  const notices = permission((state) => controls('notifications')?.setPermission(state));

  // The app asks for them too, and the person at the phone answers there.
  follow(() => {
    const { foreground, background } = controls('location')?.permissions() ?? {};
    showChoice(place, foreground);
    showChoice(always, background);
    always.disabled = foreground !== 'granted';
    showChoice(notices, controls('notifications')?.permission());
  });

  return group(
    'Permisos',
    element(
      'div',
      { className: 'lines' },
      choice('Ubicación', place),
      choice('En segundo plano', always),
      choice('Notificaciones', notices),
    ),
  );
}
