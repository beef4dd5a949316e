import { createListeners } from '@/device/listeners';
import { controls, onReset } from '@/device/simulated/phone';

import type { Installation } from './types';

const PHONE = { isInstalled: true, isOffered: false, isAppleTouchDevice: false, fails: false };

const changes = createListeners<void>();
let state = PHONE;
onReset(() => {
  state = PHONE;
});

export const installation: Installation = {
  isInstalled: () => state.isInstalled,
  isOffered: () => state.isOffered,
  async ask() {
    state = { ...state, isOffered: false };
    changes.emit();
    if (state.fails) throw new Error('The prompt is not allowed here.');
  },
  isAppleTouchDevice: () => state.isAppleTouchDevice,
  host: () => 'web.localhost',
  subscribe: changes.subscribe,
};

export const installationControls = controls('installation', {
  /** Turns the device into a browser, or changes that browser. */
  set(next: Partial<typeof PHONE>) {
    state = { ...state, isInstalled: false, ...next };
    changes.emit();
  },
});
