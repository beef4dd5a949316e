import { appStateControls } from '@/device/app-state/index.simulated';
import { addStyles, element, hasScreen } from '@/device/page';

import { onReset } from './phone';

/** Leaving the app and coming back to it, as the system sees it. */
let isClosed = false;
onReset(() => {
  isClosed = false;
});

export const app = {
  isClosed: () => isClosed,

  close() {
    isClosed = true;
    appStateControls.set('background');
    if (hasScreen) drawHomeScreen();
  },

  /** A closed app starts anew; one in the background comes to the front as it was. */
  open() {
    const wasClosed = isClosed;
    isClosed = false;
    if (wasClosed && hasScreen) window.location.assign('/');
    else appStateControls.set('active');
  },
};

function drawHomeScreen() {
  addStyles('phone-home-styles', STYLES);
  // The app's page stays behind, out of reach; notifications still drop in over the home screen.
  for (const child of document.body.children) (child as HTMLElement).inert = true;
  const home = element('button', 'phone-home', 'Kelto se cerró. Toca para abrirla.');
  home.type = 'button';
  home.addEventListener('click', app.open);
  document.body.append(home);
  home.focus();
}

const STYLES = `
.phone-home {
  position: fixed; inset: 0; z-index: 2147483646; padding: 32px; border: 0; cursor: pointer;
  background: #071e46; color: #fff; font: 500 18px/1.4 system-ui, sans-serif;
}
.phone-home:focus-visible { outline: 3px solid #b6f000; outline-offset: -12px; }
`;
