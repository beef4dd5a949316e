import { lazy, Suspense } from 'react';

import { SessionLoadingScreen } from '@/passenger/kit/SessionLoadingScreen';

const Tabs = lazy(async () => ({
  default: (await import('./PassengerTabs')).PassengerTabs,
}));

/**
 * The browser's router fetches every layout before the first screen, to read its settings. The tabs
 * bring a lot along, and only a signed-in passenger sees them.
 */
export const TabsLayout = () => (
  <Suspense fallback={<SessionLoadingScreen label="Preparando Kelto…" />}>
    <Tabs />
  </Suspense>
);
