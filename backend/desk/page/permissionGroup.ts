import { choice, element, group, select } from './elements';
import { controls } from './phone';

const READ_MS = 1000;

const PLACE = [
  { value: 'undetermined', text: 'Sin decidir' },
  { value: 'blocked', text: 'No permitir' },
  { value: 'foreground', text: 'En uso' },
  { value: 'background', text: 'Siempre' },
];
const NOTICES = [
  { value: 'undetermined', text: 'Sin decidir' },
  { value: 'blocked', text: 'No permitir' },
  { value: 'granted', text: 'Permitir' },
];

/** The phone's settings, where a hand can also take an answer back. */
export function permissionGroup(): HTMLElement {
  const place = select(PLACE, 'undetermined', (value) => {
    const isGranted = value === 'foreground' || value === 'background';
    controls('location')?.setPermission(
      isGranted ? 'granted' : (value as 'undetermined' | 'blocked'),
      value === 'background' ? 'granted' : 'undetermined',
    );
  });
  const notices = select(NOTICES, 'undetermined', (value) =>
    controls('notifications')?.setPermission(value as 'undetermined' | 'blocked' | 'granted'),
  );

  // The app asks for them too, and the person at the phone answers there.
  setInterval(() => {
    const permissions = controls('location')?.permissions();
    if (permissions) place.value = placeChoice(permissions);
    const status = controls('notifications')?.permission();
    if (status) notices.value = status === 'denied' ? 'blocked' : status;
  }, READ_MS);

  const both = [choice('Ubicación', place), choice('Notificaciones', notices)];
  return group('Permisos', element('div', { className: 'row' }, ...both));
}

function placeChoice({ foreground, background }: { foreground: string; background: string }) {
  if (foreground === 'granted') return background === 'granted' ? 'background' : 'foreground';
  return foreground === 'denied' ? 'blocked' : foreground;
}
