import type { Biometrics } from './types';

export const biometrics: Biometrics = {
  hardware: async () => ({ present: false, enrolled: false, kinds: [], strong: false }),
  prompt: async () => ({ success: false, code: 'not_available' }),
};
