import { useState } from 'react';

import { ambiguousMatchingFailure } from '@/core/api/ambiguousFailure';
import { messageOf, useAction } from '@/core/tools/useAction';
import { within } from '@/core/tools/within';
import type { RideRequest } from '@/domain/rides';

/** What the pieces of the trip are given. */
export interface TripProps {
  ride: RideRequest;
  /** Reads the ride again and shows it; fails when it can't be read. */
  refresh: () => Promise<unknown>;
}

type Check = (ride: RideRequest) => boolean;
const NEVER: Check = () => false;

/** How long a reading of the ride may take after a failure: then the passenger gets the message at least. */
const LOOK_MS = 8000;

/**
 * What a passenger does during the trip, one thing at a time. After a failure the ride is read again. A lost
 * answer isn't a failure: whether the deed was done stands on the ride, now or after a later reading.
 */
export function useTripDeed({ ride, refresh }: TripProps, unknownFailure: string) {
  const { busy, error, setError, run } = useAction();
  const [wish, setWish] = useState<{ isDone: Check }>();

  const perform = (deed: () => Promise<unknown>, isDone = NEVER) =>
    run(async () => {
      setWish({ isDone });
      try {
        await deed();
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
