import type { Installation } from './types';

/**
 * The name under which public/index.html keeps the browser's install offer, which may come before
 * the app runs.
 */
const OFFER = '__keltoInstallPrompt';
interface Page {
  [OFFER]?: { prompt(): Promise<unknown>; userChoice: Promise<unknown> } | null;
}
const page = globalThis as typeof globalThis & Page;

const APP_DISPLAY = '(display-mode: standalone)';
const CHANGES = ['appinstalled', 'kelto-install-change'];

export const installation: Installation = {
  isInstalled: () =>
    page.matchMedia?.(APP_DISPLAY).matches === true ||
    (navigator as { standalone?: boolean }).standalone === true,
  isOffered: () => Boolean(page[OFFER]),
  async ask() {
    const offer = page[OFFER];
    page[OFFER] = null;
    dispatchEvent(new Event('kelto-install-change'));
    await offer?.prompt();
    await offer?.userChoice;
  },
  isAppleTouchDevice: () =>
    /iPad|iPhone|iPod/.test(navigator.userAgent) ||
    (navigator.platform === 'MacIntel' && navigator.maxTouchPoints > 1),
  host: () => location.host,
  subscribe(listener) {
    const display = page.matchMedia?.(APP_DISPLAY);
    CHANGES.forEach((type) => addEventListener(type, listener));
    display?.addEventListener?.('change', listener);
    return () => {
      CHANGES.forEach((type) => removeEventListener(type, listener));
      display?.removeEventListener?.('change', listener);
    };
  },
};
