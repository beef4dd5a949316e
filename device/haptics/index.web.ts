import type { Haptics } from './types';

/** The pattern begins with a wait, as phones want it; browsers want the first vibration first. */
function vibrate(pattern: number[]): void {
  // Before the first touch browsers refuse, and say so in the console each time.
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
