import type { ColorScheme } from './types';

export const colorScheme: ColorScheme = {
  use(mode) {
    document.documentElement.style.colorScheme = mode;
  },
};
