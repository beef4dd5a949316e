import { createListeners } from '@/device/listeners';
import { hasScreen } from '@/device/page';
import { controls, kept } from '@/device/simulated/phone';

import type { Motion } from './types';

const changes = createListeners<boolean>();
// The simulated phone follows the computer's setting for reduced motion.
const isDeskReduced = hasScreen && matchMedia('(prefers-reduced-motion: reduce)').matches;
const reduced = kept('reducedMotion', isDeskReduced);

export const motion: Motion = {
  isReduced: async () => reduced.read(),
  onChange: changes.subscribe,
};

export const motionControls = controls('motion', {
  isReduced: () => reduced.read(),
  setReduced(next: boolean) {
    reduced.write(next);
    changes.emit(next);
  },
});
