import { button, element, group, radios } from './elements';
import { controls, follow, forgetEverything, loadedControls, onStart, startApp } from './phone';

export function appGroup(): HTMLElement {
  const options = [
    { value: 'open', text: 'Abierta' },
    { value: 'leave', text: 'Minimizada' },
    { value: 'close', text: 'Cerrada' },
  ];
  const activity = radios('activity', options, 'open', (value) =>
    controls('app')?.[value as 'open' | 'leave' | 'close'](),
  );
  follow(() => {
    const isBehind = controls('appState')?.current() === 'background';
    if (controls('app')?.isClosed()) activity.show('close');
    else activity.show(isBehind ? 'leave' : 'open');
  });
  const actions = element(
    'div',
    { className: 'row' },
    button('Atrás', () => controls('backButton')?.press()),
    button('Cerrar y abrir', () => startApp()),
    button('Como recién instalada', forgetEverything),
  );
  return group('App y conexión', activity.row, actions, connection());
}

export const connectionGroup = () => group('Conexión', connection());

function connection(): HTMLElement {
  let isOnline = true;
  const apply = () => void loadedControls('reachability').then((phone) => phone.set(isOnline));
  // The phone stays offline when the app starts again, but the app has forgotten that, so set it
  // again.
  onStart(apply);
  const options = [
    { value: 'on', text: 'Con internet' },
    { value: 'off', text: 'Sin internet' },
  ];
  return radios('connection', options, 'on', (value) => {
    isOnline = value === 'on';
    apply();
  }).row;
}
