import { controls } from '@/device/simulated/phone';

import type { Splash } from './types';

let isHeld = false;

export const splash: Splash = {
  hold() {
    isHeld = true;
  },
  hide() {
    isHeld = false;
  },
};

export const splashControls = controls('splash', { isHeld: () => isHeld });
