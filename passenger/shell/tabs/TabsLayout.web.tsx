import { lazy, Suspense } from 'react';

import { SessionLoadingScreen } from '@/passenger/kit/SessionLoadingScreen';

const Tabs = lazy(async () => ({
  default: (await import('./PassengerTabs')).PassengerTabs,
}));

/**
 * Loads the tabs lazily: they are large, and only signed-in passengers see them. In browsers, the
 * router loads every layout before the first screen, to read its settings.
 */
export const TabsLayout = () => (
  <Suspense fallback={<SessionLoadingScreen label="Preparando Kelto…" />}>
    <Tabs />
  </Suspense>
);
