import { useEffect } from 'react';
import { useStore } from 'zustand';

import { driverQueries } from '@/core/data/queryClient';
import { mendMissingJourney } from '@/driver/journey/missingJourney';

import type { HomeStore } from '../ways';
import { loadAccount } from './homeAnswers';
import type { HomeData } from './useHomeData';

/** "DISPONIBLE" must be true: a unit that is online without a journey gets one, or goes offline. */
export function useMissingJourney({ unit, lacksJourney }: HomeData, home: HomeStore): void {
  const busy = useStore(home, (state) => state.busy);
  const lacking = lacksJourney && !busy ? unit : null;
  // Each refresh brings a new object for the same unit. Start again only if these values change.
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
