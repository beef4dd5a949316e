import { lazy, Suspense, useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';

import { useFareCharge } from './useFareCharge';

const FareDialog = lazy(() => import('./FareDialog'));

/** Rendered next to the tabs. Appears when a driver asks for a fare. */
export const FareConfirmation = () => (useIsLast() ? <Asking /> : null);

function Asking() {
  const fare = useFareCharge();
  if (!fare.charge && !fare.result) return null;
  return (
    <Suspense fallback={null}>
      <FareDialog {...fare} />
    </Suspense>
  );
}

const tabs = createStore<{ open: readonly object[] }>(() => ({ open: [] }));

/**
 * A tapped notification may open a second set of tabs on top of the first. Then only that one asks.
 * Focus can't tell which one it is, because a fare is asked for over other screens, too.
 */
function useIsLast(): boolean {
  const [own] = useState(() => ({}));
  useEffect(() => {
    tabs.setState(({ open }) => ({ open: [...open, own] }));
    return () => tabs.setState(({ open }) => ({ open: open.filter((each) => each !== own) }));
  }, [own]);
  return useStore(tabs, ({ open }) => open.at(-1) === own);
}
