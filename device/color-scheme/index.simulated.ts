import { hasScreen } from '@/device/page';
import { controls } from '@/device/simulated/phone';

import type { ColorScheme } from './types';

let mode: 'light' | 'dark' | null = null;

export const colorScheme: ColorScheme = {
  use(next) {
    mode = next;
    if (hasScreen) document.documentElement.style.colorScheme = next;
  },
};

export const colorSchemeControls = controls('colorScheme', {
  /** What the app has chosen; null before it has. */
  current: () => mode,
});
