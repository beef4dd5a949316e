import type { BackButton } from './types';

/** The browser's own back button belongs to the router, and a page can't close itself. */
export const backButton: BackButton = {
  onPress: () => () => undefined,
  exitApp: () => undefined,
};
