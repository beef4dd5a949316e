import type { BackgroundLocation } from './types';

const unavailable = async () => ({ granted: false, canAskAgain: false });

/** A browser stops a page that nobody sees: there is no position without the page. */
export const backgroundLocation: BackgroundLocation = {
  permission: unavailable,
  requestPermission: unavailable,
  defineTask: () => undefined,
  async start() {
    throw new Error('Browsers have no positions in the background.');
  },
  stop: async () => undefined,
  hasStarted: async () => false,
};
