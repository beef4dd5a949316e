import type { PermissionState } from '@/device/simulated/permission';

import { choice, element, group, select, showChoice } from './elements';
import { controls, follow } from './phone';

const STATES: { value: PermissionState; text: string }[] = [
  { value: 'undetermined', text: 'Sin decidir' },
  { value: 'granted', text: 'Permitido' },
  { value: 'denied', text: 'Negado una vez' },
  { value: 'blocked', text: 'Bloqueado' },
];

/** The permissions in the phone's settings, where an earlier answer can be changed. */
export function permissionGroup(): HTMLElement {
  const permission = (set: (state: PermissionState) => void) =>
    select(STATES, 'undetermined', (value) => set(value as PermissionState));

  const place = permission((state) =>
    // A phone that refuses the location on the screen doesn't allow it in the background, either.
    controls('location')?.setPermission(
      state,
      state === 'granted' ? (always.value as PermissionState) : 'undetermined',
    ),
  );
  const always = permission((state) => controls('location')?.setPermission('granted', state));
  const notices = permission((state) => controls('notifications')?.setPermission(state));

  // The app also asks for these permissions, and the answer is then given on the phone's screen.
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
