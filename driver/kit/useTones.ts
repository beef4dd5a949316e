import { useKeltoDriverTheme } from '@/core/theme/KeltoDriverThemeProvider';

const LIGHT = { good: '#0F7A4B', attention: '#8A5A00', bad: '#C22F2F', info: '#0757E8' };
const DARK = { good: '#4FD89A', attention: '#FFC14D', bad: '#FF9B9B', info: '#85B8FF' };

export type Tone = keyof typeof LIGHT;

/** Text colours that carry a meaning, with enough contrast to be read in the sun. */
export const useTones = (): Record<Tone, string> => (useKeltoDriverTheme().isDark ? DARK : LIGHT);
