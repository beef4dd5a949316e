import type { Splash } from './types';

export const splash: Splash = { hold: () => undefined, hide: () => undefined };
