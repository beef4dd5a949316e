import { useState } from 'react';

import { ambiguousMatchingFailure } from '@/core/api/ambiguousFailure';
import { messageOf, useAction } from '@/core/tools/useAction';
import { within } from '@/core/tools/within';
import type { RideRequest } from '@/domain/rides';

/** The props of the components about a trip. */
export interface TripProps {
  ride: RideRequest;
  /** Loads the ride again and shows it. Rejects if it can't be loaded. */
  refresh: () => Promise<unknown>;
}

type Check = (ride: RideRequest) => boolean;
const NEVER: Check = () => false;

/**
 * How long to wait for the ride after a failure. Then the passenger gets the message in any case.
 */
const LOOK_MS = 8000;

/**
 * Runs the passenger's actions during a trip, one at a time. After a failure, the ride is loaded
 * again. A lost answer isn't a failure: `isDone` tells from the ride whether the action was done,
 * now or after loading it later.
 */
export function useTripAction({ ride, refresh }: TripProps, unknownFailure: string) {
  const { busy, error, setError, run } = useAction();
  const [wish, setWish] = useState<{ isDone: Check }>();

  const perform = (action: () => Promise<unknown>, isDone = NEVER) =>
    run(async () => {
      setWish({ isDone });
      try {
        await action();
      } catch (failure) {
        if (!ambiguousMatchingFailure(failure)) setError(messageOf(failure, unknownFailure));
        await within(LOOK_MS, refresh()).catch(() => undefined);
        throw failure;
      }
    }, unknownFailure);

  return {
    busy,
    error: wish?.isDone(ride) ? '' : error,
    clearError: () => setError(''),
    perform,
  };
}
