import { api } from '@/core/api/client';
import { serviceNow } from '@/core/api/serviceTime';
import type { RideRequest } from '@/domain/rides';

import { isLiveRideRequest } from './stage';

/** The ride, if it is still active. A search that has expired isn't. */
export function normalizeActiveKeltoRequest(
  ride: RideRequest | null | undefined,
  now = serviceNow(),
): RideRequest | undefined {
  const status = ride?.status?.toUpperCase() ?? '';
  const isLive =
    status === 'MATCHED' ||
    status === 'PICKED_UP' ||
    (status === 'SEARCHING' && Date.parse(ride?.expiresAt ?? '') > now);
  return ride && isLive ? ride : undefined;
}

const CHECK_MS = 12_000;

/**
 * The passenger's live ride, or null. Call this before requesting a ride and after a lost answer, so
 * that they never get two.
 */
export async function readActiveRide(): Promise<RideRequest | null> {
  const path = '/client/ride-requests/active';
  const ride = await api<RideRequest | null>(path, { timeout: CHECK_MS }, false);
  return isLiveRideRequest(ride) ? ride : null;
}
