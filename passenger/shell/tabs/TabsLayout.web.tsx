import { lazy } from 'react';

/**
 * The browser's router fetches every layout before the first screen, to read its settings. The tabs
 * bring a lot along, and only a signed-in passenger sees them.
 */
export const TabsLayout = lazy(async () => ({
  default: (await import('./PassengerTabs')).PassengerTabs,
}));
