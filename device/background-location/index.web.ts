import type { BackgroundLocation } from './types';

const unavailable = async () => ({ granted: false, canAskAgain: false });

/** Browsers pause a page that isn't visible, so there are no positions in the background. */
export const backgroundLocation: BackgroundLocation = {
  permission: unavailable,
  requestPermission: unavailable,
  defineTask: () => undefined,
  async start() {
    throw new Error('Browsers have no positions in the background.');
  },
  stop: async () => undefined,
  hasStarted: async () => false,
  onWake: () => () => undefined,
};
