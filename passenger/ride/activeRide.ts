import { api } from '@/core/api/client';
import { serviceNow } from '@/core/api/serviceTime';
import type { RideRequest } from '@/domain/rides';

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
 * Call this before requesting a ride and after a lost answer, so that the passenger never gets two
 * rides.
 */
export const readActiveRide = () =>
  api<RideRequest | null>('/client/ride-requests/active', { timeout: CHECK_MS }, false);
