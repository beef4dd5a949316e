import { useEffect } from 'react';
import { useStore } from 'zustand';

import { driverQueries } from '@/core/data/queryClient';
import { mendMissingJourney } from '@/driver/journey/missingJourney';

import type { HomeStore } from '../ways';
import { loadAccount } from './homeAnswers';
import type { Work } from './useWork';

/** "DISPONIBLE" must be true: a unit on line without a journey gets one, or goes off line. */
export function useMissingJourney({ unit, lacksJourney }: Work, home: HomeStore): void {
  const busy = useStore(home, (state) => state.busy);
  const lacking = lacksJourney && !busy ? unit : null;
  // Each look brings a new record of the same unit: only these values begin the mending anew.
  const key = lacking && JSON.stringify([lacking.id, lacking.capacity, lacking.route?.id]);
  useEffect(() => {
    if (!lacking) return undefined;
    return mendMissingJourney(lacking, async () => {
      await loadAccount();
      await driverQueries.refetchQueries({ queryKey: ['active-journey'] });
    });
    // oxlint-disable-next-line react-hooks/exhaustive-deps
  }, [key]);
}
