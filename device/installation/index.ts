import type { Installation } from './types';

/** A phone's app is installed already. */
export const installation: Installation = {
  isInstalled: () => true,
  isOffered: () => false,
  ask: async () => undefined,
  isAppleTouchDevice: () => false,
  host: () => '',
  subscribe: () => () => undefined,
};
