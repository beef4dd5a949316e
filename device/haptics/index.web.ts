import type { Haptics } from './types';

/**
 * The pattern begins with a pause, as phones expect. Browsers expect a vibration first, so an empty
 * one is added.
 */
function vibrate(pattern: number[]): void {
  // Before the user's first touch, browsers refuse and log a warning each time.
  if (navigator.userActivation?.hasBeenActive) navigator.vibrate?.([0, ...pattern]);
}

export const haptics: Haptics = {
  success: () => vibrate([0, 20, 80, 20]),
  warning: () => vibrate([0, 30, 100, 30]),
  error: () => vibrate([0, 40, 70, 40, 70, 40]),
  selection: () => vibrate([0, 10]),
  impact: () => vibrate([0, 25]),
  vibrate,
};
