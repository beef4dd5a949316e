import { hasScreen } from '@/device/page';
import { controls, onReset } from '@/device/simulated/phone';
import { openPermissionSettings } from '@/device/simulated/settings';
import { openDialog } from '@/device/system-alert/dialog';

import type { Links } from './types';

const opened: string[] = [];
let missing: string[] = [];
onReset(() => {
  opened.length = 0;
  missing = [];
});

export const links: Links = {
  async open(url) {
    if (missing.some((start) => url.startsWith(start))) {
      throw new Error(`Could not open URL '${url}': no app on this phone opens it`);
    }
    opened.push(url);
    if (!hasScreen) return;
    if (/^https?:/i.test(url)) window.open(url, '_blank', 'noopener');
    else showOtherApp(url);
  },
  dial: (phoneNumber) => links.open(`tel:${phoneNumber}`),
  async openSettings() {
    opened.push('settings:');
    if (hasScreen) openPermissionSettings();
  },
};

/** The phone on the desk has no dialler and no other apps, so it shows what would open now. */
function showOtherApp(url: string) {
  const isCall = url.startsWith('tel:');
  openDialog({
    title: isCall ? 'Teléfono' : 'Otra aplicación',
    message: isCall ? `Llamando al ${decodeURIComponent(url.slice(4))}` : url,
    buttons: [{ text: isCall ? 'Colgar' : 'Volver a Kelto' }],
    cancelable: true,
  });
}

export const linksControls = controls('links', {
  /** Addresses that left the app, oldest first; "settings:" is the app's page in the settings. */
  opened: () => [...opened],
  /** Makes addresses that begin like this fail, as if no app opened them: ["whatsapp:", "tel:"]. */
  setMissing(starts: string[]) {
    missing = starts;
  },
});
