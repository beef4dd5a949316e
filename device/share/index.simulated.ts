/*
 * Records what the app shares and, on a phone with a screen, shows it in a dialog in place of the
 * system's sheet.
 */
import { hasScreen } from '@/device/page';
import { controls, onReset } from '@/device/simulated/phone';
import { openDialog } from '@/device/system-alert/dialog';

import type { Shared, ShareSheet } from './types';

const shared: Shared[] = [];
let isMissing = false;
onReset(() => {
  shared.length = 0;
  isMissing = false;
});

export const shareSheet: ShareSheet = {
  async open(content) {
    // A missing sheet returns before anything is recorded, so shared() lists only what was really
    // handed over.
    if (isMissing) return false;
    shared.push(content);
    if (hasScreen) {
      openDialog({ ...content, buttons: [{ text: 'Volver a Kelto' }], cancelable: true });
    }
    return true;
  },
};

export const shareControls = controls('share', {
  /** What was handed to the sheet, oldest first. */
  shared: () => [...shared],
  setMissing(next: boolean) {
    isMissing = next;
  },
});
