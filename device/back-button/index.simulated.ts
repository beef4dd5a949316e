import { hasScreen } from '@/device/page';
import { app } from '@/device/simulated/app';
import { controls, onReset } from '@/device/simulated/phone';
import { systemAlertControls } from '@/device/system-alert/index.simulated';

import { topWindow } from './topWindow';
import type { BackButton } from './types';

const handlers: (() => void)[] = [];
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

/** On a phone, the router goes back one screen. On the first screen, the system leaves the app. */
function systemBack() {
  if (!hasScreen) return;
  // The frame's own history: `history.back()` could move the page around the phone.
  const { navigation } = window as { navigation?: FrameHistory };
  if (!navigation) window.history.back();
  // If the app opens another screen in the meantime, this is cancelled, which is fine.
  else if (navigation.canGoBack) void Promise.allSettled(Object.values(navigation.back()));
  else backButton.exitApp();
}

/**
 * Lets a window above the app's screens take the press: the system's questions first, then the
 * app's. Returns whether there was one.
 */
function closeWindow(): boolean {
  if (!hasScreen) {
    if (!systemAlertControls.shown()) return false;
    systemAlertControls.dismiss();
    return true;
  }
  const close = topWindow();
  close?.();
  return close !== undefined;
}

export const backButtonControls = controls('backButton', {
  /**
   * Presses the button. Returns whether the app handled it, in a window above its screens or in one
   * of its handlers.
   */
  press(): boolean {
    if (closeWindow()) return true;
    const handler = handlers.at(-1);
    if (handler) handler();
    else systemBack();
    return handler !== undefined;
  },
  /** How often the app has closed itself. */
  exits: () => exits,
});
