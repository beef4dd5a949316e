import { hasScreen } from '@/device/page';
import { app } from '@/device/simulated/app';
import { controls, onReset } from '@/device/simulated/phone';
import { systemAlertControls } from '@/device/system-alert/index.simulated';

import type { BackButton } from './types';

const handlers: (() => boolean)[] = [];
let exits = 0;
onReset(() => {
  exits = 0;
});

export const backButton: BackButton = {
  onPress(handler) {
    // One entry for each registration: the same function may be registered twice.
    const entry = () => handler();
    handlers.push(entry);
    return () => {
      const index = handlers.indexOf(entry);
      if (index >= 0) handlers.splice(index, 1);
    };
  },
  exitApp() {
    exits += 1;
    app.close();
  },
};

interface FrameHistory {
  canGoBack: boolean;
  back(): { committed: Promise<unknown>; finished: Promise<unknown> };
}

/** On a phone the router goes one screen back and the system leaves the app on the first one. */
function systemBack() {
  if (!hasScreen) return;
  // The frame's own history: `history.back()` could move the page around the phone.
  const { navigation } = window as { navigation?: FrameHistory };
  if (!navigation) window.history.back();
  // An app that opens another screen meanwhile stops the way back, which is no fault.
  else if (navigation.canGoBack) void Promise.allSettled(Object.values(navigation.back()));
  else backButton.exitApp();
}

/** A window above the app's screens takes the press: the system's questions first, then the app's. */
function closeWindow(): boolean {
  if (!hasScreen) {
    if (!systemAlertControls.shown()) return false;
    systemAlertControls.dismiss();
    return true;
  }
  const question = [...document.querySelectorAll('dialog[open]')].at(-1);
  if (question) {
    question.dispatchEvent(new Event('cancel', { cancelable: true }));
    return true;
  }
  if (!document.querySelector('[aria-modal=true]')) return false;
  // A browser's modal has no back button: this key asks it to close.
  document.dispatchEvent(new KeyboardEvent('keyup', { key: 'Escape' }));
  return true;
}

export const backButtonControls = controls('backButton', {
  /** Whether the app dealt with the press: a window above its screens, or one of its handlers. */
  press(): boolean {
    if (closeWindow()) return true;
    const isHandled = [...handlers].reverse().some((handler) => handler());
    if (!isHandled) systemBack();
    return isHandled;
  },
  /** How often the app has closed itself. */
  exits: () => exits,
});
