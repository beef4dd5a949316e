/*
 * Builds two groups of the control page: one cuts or restores the phone's connection, the other
 * puts the app in the background, presses back, and restarts it with or without its stored data.
 */
import { button, element, group, radios } from './elements';
import { controls, forgetEverything, loadedControls, onStart, startApp } from './phone';

export function connectionGroup(): HTMLElement {
  let isOnline = true;
  // The choice is read only once the controls exist, so one made while the app is still loading
  // isn't lost, and of several pending calls each sets the latest value.
  const apply = () => void loadedControls('reachability').then((phone) => phone.set(isOnline));
  // A phone without a connection has none after a new start of the app either.
  onStart(apply);
  const options = [
    { value: 'on', text: 'Con internet' },
    { value: 'off', text: 'Sin internet' },
  ];
  return group(
    'Conexión',
    radios('connection', options, 'on', (value) => {
      isOnline = value === 'on';
      apply();
    }),
  );
}

export function appGroup(): HTMLElement {
  const options = [
    { value: 'active', text: 'En pantalla' },
    { value: 'background', text: 'En segundo plano' },
  ];
  const activity = radios('activity', options, 'active', (value) =>
    controls('appState')?.set(value as 'active' | 'background'),
  );
  onStart(() => {
    const onScreen = activity.querySelector('input');
    if (onScreen) onScreen.checked = true;
  });
  // `startApp` is wrapped because a click handler receives the event, which would otherwise arrive
  // as its `address`. `forgetEverything` takes no parameter and can be passed as it is.
  const actions = element(
    'div',
    { className: 'row' },
    button('Atrás', () => controls('backButton')?.press()),
    button('Cerrar y abrir', () => startApp()),
    button('Como recién instalada', forgetEverything),
  );
  return group('App', activity, actions);
}
