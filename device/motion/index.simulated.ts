import { hasScreen } from '@/device/page';
import { createSignal } from '@/device/signal';
import { controls, kept } from '@/device/simulated/phone';

import type { Motion } from './types';

const changes = createSignal<boolean>();
// Whoever asked the desk's computer for less movement means the phone on it as well.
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
