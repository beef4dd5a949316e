import { api } from '@/core/api/client';
import { serviceNow } from '@/core/api/serviceTime';
import type { RideRequest } from '@/domain/rides';

/** The ride while it lives: a search that has run out doesn't count as one. */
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

/** Asked before a ride is requested and after a lost answer: one wish makes one ride. */
export const readActiveRide = () =>
  api<RideRequest | null>('/client/ride-requests/active', { timeout: CHECK_MS }, false);
