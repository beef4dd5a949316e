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
  /**
   * Whether the ride was shown as free. The service refuses the request if that is no longer true.
   */
  isFree: boolean;
}

export interface RequestedRide {
  ride: RideRequest;
  /**
   * Whether the ride had to be looked up, because the request itself returned none. It may then
   * come from another request.
   */
  isFound: boolean;
}

/**
 * Requests the ride of a quote. Returns null if nobody knows yet whether there is one, and throws
 * if the service refuses it. The service makes only one ride from a quote, however often it is
 * requested.
 */
export async function requestRide(
  { quoteId, paymentMethod, userId, isFree }: Wish,
  options: Parameters<typeof tell>[2],
): Promise<RequestedRide | null> {
  let ride: RideRequest;
  try {
    const wish = { quoteId, paymentMethod, freeRide: isFree };
    ride = await tell<RideRequest>('/client/ride-requests', wish, options);
  } catch (failure) {
    // Another phone may have spent the balance or used the free ride, so the wallet is read again.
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
  if (active) return { ride: active, isFound: true };
  // The service has answered that there is no ride. Only a request whose own answer was lost may
  // still arrive.
  if (active !== undefined && !ambiguousMatchingFailure(failure)) throw failure;
  return null;
}
