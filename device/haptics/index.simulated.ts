import { controls, onReset } from '@/device/simulated/phone';

import type { Haptics } from './types';

const felt: string[] = [];
onReset(() => felt.splice(0));
const feel = (what: string) => () => void felt.push(what);

export const haptics: Haptics = {
  success: feel('success'),
  warning: feel('warning'),
  error: feel('error'),
  selection: feel('selection'),
  impact: feel('impact'),
  vibrate: (pattern) => felt.push(`vibrate ${pattern.join(' ')}`),
};

export const hapticsControls = controls('haptics', {
  /** The vibrations since the last call. */
  felt: () => felt.splice(0),
});
