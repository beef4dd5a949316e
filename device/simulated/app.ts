import { appState, appStateControls } from '@/device/app-state/index.simulated';
import { createListeners } from '@/device/listeners';
import { addStyles, element, hasScreen } from '@/device/page';

import { controls, onReset } from './phone';

let isClosed = false;
const closed = createListeners<void>();
onReset(() => {
  isClosed = false;
});

/** How the user leaves the app, closes it and comes back to it. */
export const app = controls('app', {
  isClosed: () => isClosed,
  onClose: closed.subscribe,

  /** Goes to the home screen; the app continues behind it. */
  leave() {
    if (isClosed) return;
    appStateControls.set('background');
    showHomeScreen('Kelto sigue abierta. Toca para volver.');
  },

  close() {
    isClosed = true;
    closed.emit();
    // The app's dialogs, and the system's questions about it, close with it.
    if (hasScreen) for (const dialog of document.querySelectorAll('dialog')) dialog.remove();
    appStateControls.set('background');
    showHomeScreen('Kelto se cerró. Toca para abrirla.');
  },

  /** Restarts a closed app. One in the background comes to the front as it was. */
  open() {
    const wasClosed = isClosed;
    isClosed = false;
    if (wasClosed && hasScreen) window.location.assign('/');
    else appStateControls.set('active');
  },
});

let leaveHomeScreen = () => {};
appState.subscribe((activity) => activity === 'active' && leaveHomeScreen());

function showHomeScreen(text: string) {
  if (!hasScreen) return;
  leaveHomeScreen();
  addStyles('phone-home-styles', STYLES);
  // Keep the app's page behind the home screen, out of reach. Notifications still appear over it.
  const page = [...document.body.children].filter(
    (child): child is HTMLElement => child instanceof HTMLElement && !child.inert,
  );
  for (const child of page) child.inert = true;
  const home = element('button', 'phone-home', text);
  home.type = 'button';
  home.addEventListener('click', app.open);
  document.body.append(home);
  // Don't take the focus from somebody who is typing beside the phone on the desk.
  if (document.hasFocus()) home.focus();
  leaveHomeScreen = () => {
    home.remove();
    for (const child of page) child.inert = false;
    leaveHomeScreen = () => {};
  };
}

const STYLES = `
.phone-home {
  position: fixed; inset: 0; z-index: 2147483646; padding: 32px; border: 0; cursor: pointer;
  background: #071e46; color: #fff; font: 500 18px/1.4 system-ui, sans-serif;
}
.phone-home:focus-visible { outline: 3px solid #b6f000; outline-offset: -12px; }
`;
