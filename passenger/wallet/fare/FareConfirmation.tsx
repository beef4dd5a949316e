import { lazy, Suspense } from 'react';

import { useFareCharge } from './useFareCharge';

const FareDialog = lazy(() => import('./FareDialog'));

/** Stands beside the tabs and shows itself when a driver asks for a fare. */
export function FareConfirmation() {
  const fare = useFareCharge();
  if (!fare.charge && !fare.result) return null;
  return (
    <Suspense fallback={null}>
      <FareDialog {...fare} />
    </Suspense>
  );
}
