import { read } from '@/core/api/read';
import { serviceNow } from '@/core/api/serviceTime';
import { settled } from '@/core/api/settled';
import { tell } from '@/core/api/tell';
import { passengerKeys } from '@/core/data/keys';
import { passengerQueries } from '@/core/data/queryClient';
import type { AutomaticSearchState } from '@/domain/automaticSearch';
import type { Coordinates } from '@/domain/coordinates';
import type { NextInterest } from '@/domain/rides';

import { isInterestFor } from '../nextInterest';

const SEARCH_MINUTES = 15;

interface Passenger {
  userId: string;
  position: Coordinates;
}

/**
 * Lets the home continue a search for which there is no suitable vehicle yet. First, the service
 * has to confirm that it will notify the passenger, since the home ends a search without such an
 * alert.
 */
export async function handSearchToHome(
  search: Omit<AutomaticSearchState, 'expiresAt'>,
  { userId, position }: Passenger,
): Promise<void> {
  // In a trial run, the home searches by itself.
  const expiresAt = search.demoRunId
    ? serviceNow() + SEARCH_MINUTES * 60_000
    : await askToBeTold(search, { userId, position });
  passengerQueries.setQueryData<AutomaticSearchState>([...passengerKeys.automaticSearch, userId], {
    ...search,
    expiresAt,
  });
}

async function askToBeTold(
  { routeId, targetZoneId, seats, comfort, excludeUnitId }: Omit<AutomaticSearchState, 'expiresAt'>,
  { userId, position }: Passenger,
): Promise<number> {
  const key = [...passengerKeys.nextInterest, userId];
  const { latitude: lat, longitude: lng } = position;
  const wishes = {
    routeId,
    targetZoneId,
    lat,
    lng,
    seats,
    comfort,
    minutes: SEARCH_MINUTES,
    // Otherwise, the alert would find the same vehicle that the passenger has just given up.
    ...(excludeUnitId && { excludeUnitId }),
  };
  // An answer that is still on its way doesn't know about this search yet.
  await passengerQueries.cancelQueries({ queryKey: key });
  const path = '/client/kelto/next-interest';
  const interest = await settled(tell<NextInterest | null>(path, wishes, { once: true }), () =>
    read<NextInterest | null>(path, { retry: false }),
  );
  if (!isInterestFor(interest, wishes) || !(interest.expiresAt > serviceNow())) {
    throw new Error('No pudimos activar la búsqueda. Intenta nuevamente.');
  }
  passengerQueries.setQueryData(key, interest);
  return interest.expiresAt;
}
