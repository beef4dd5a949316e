import type { ColorScheme } from './types';

export const colorScheme: ColorScheme = {
  use(mode) {
    // Without "only", some browsers darken the light page, and draw white text on lime buttons.
    document.documentElement.style.colorScheme = mode === 'light' ? 'only light' : mode;
  },
};
