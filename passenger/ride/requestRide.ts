import { ambiguousMatchingFailure, isRefusal } from '@/core/api/ambiguousFailure';
import type { ApiError } from '@/core/api/errors';
import { tell } from '@/core/api/tell';
import { passengerKeys } from '@/core/data/keys';
import { passengerQueries } from '@/core/data/queryClient';
import { lastRidePaymentKey } from '@/core/storage/keys';
import { setStoredItem } from '@/core/storage/secureItems';
import type { RideRequest } from '@/domain/rides';
import type { PaymentMethod } from '@/domain/tripPayment';

import { readActiveRide } from './activeRide';
import { rememberedRidePayment } from './payment/paymentMethods';
import { isLiveRideRequest } from './stage';

export const OVER = 'La solicitud anterior terminó. Puedes volver a buscar.';

interface Wish {
  quoteId: string;
  paymentMethod: PaymentMethod;
  userId: string;
  /** The ride was shown as one that Kelto pays: the service refuses it when that no longer holds. */
  isFree: boolean;
}

export interface RequestedRide {
  ride: RideRequest;
  /** The request got no ride as its answer: this one was looked up, and may have come of another request. */
  isFound: boolean;
}

/**
 * Asks for the ride of a quote. Null while nobody knows whether there is one; a refusal is thrown. The service
 * makes one ride of a quote, however often it is asked.
 */
export async function requestRide(
  { quoteId, paymentMethod, userId, isFree }: Wish,
  deed: Parameters<typeof tell>[2],
): Promise<RequestedRide | null> {
  let ride: RideRequest;
  try {
    const wish = { quoteId, paymentMethod, freeRide: isFree };
    ride = await tell<RideRequest>('/client/ride-requests', wish, deed);
  } catch (failure) {
    // Another phone may have spent the balance or the free ride: the wallet is read again, to show what is left.
    if (paymentMethod === 'KELTO_BALANCE') {
      void passengerQueries.invalidateQueries({ queryKey: passengerKeys.accessWallet });
    }
    return findRide(failure);
  }
  if (!isLiveRideRequest(ride)) {
    throw new Error(OVER);
  }
  const method = rememberedRidePayment(paymentMethod);
  if (method && userId && !ride.demo) {
    void setStoredItem(lastRidePaymentKey(userId), method).catch(() => undefined);
  }
  return { ride, isFound: false };
}

async function findRide(failure: unknown): Promise<RequestedRide | null> {
  const isConflict = (failure as ApiError | null)?.status === 409;
  if (isRefusal(failure) && !isConflict) throw failure;
  const active = await readActiveRide().catch(() => undefined);
  if (active && isLiveRideRequest(active)) return { ride: active, isFound: true };
  // The service has answered, and knows of no ride: only a request without an answer may still arrive.
  if (active !== undefined && !ambiguousMatchingFailure(failure)) throw failure;
  return null;
}
