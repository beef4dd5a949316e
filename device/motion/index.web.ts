import type { Motion } from './types';

const query = () => window.matchMedia('(prefers-reduced-motion: reduce)');

export const motion: Motion = {
  isReduced: async () => query().matches,
  onChange(listener) {
    const media = query();
    const report = () => listener(media.matches);
    media.addEventListener('change', report);
    return () => media.removeEventListener('change', report);
  },
};
