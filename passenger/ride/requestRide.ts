import { ambiguousMatchingFailure, isRefusal } from '@/core/api/ambiguousFailure';
import type { ApiError } from '@/core/api/errors';
import { tell } from '@/core/api/tell';
import { askNow } from '@/core/data/askNow';
import { passengerKeys } from '@/core/data/keys';
import { passengerQueries } from '@/core/data/queryClient';
import { lastRidePaymentKey } from '@/core/storage/keys';
import { setStoredItem } from '@/core/storage/secureItems';
import type { RideRequest } from '@/domain/rides';
import type { PaymentMethod } from '@/domain/tripPayment';
import { readAccessWallet } from '@/passenger/wallet/useAccessWallet';

import { readActiveRide } from './activeRide';
import { rememberedRidePayment } from './payment/paymentMethods';
import { isLiveRideRequest } from './stage';

interface Wish {
  quoteId: string;
  paymentMethod: PaymentMethod;
  userId: string;
  /** The passenger has agreed to a ride that Kelto pays. */
  isFree: boolean;
}

export interface RequestedRide {
  ride: RideRequest;
  /** Its answer was lost, or another phone was faster: the passenger is told that there is a ride. */
  isFound: boolean;
}

/**
 * From a price and a way to pay to a ride; null while nobody knows whether there is one, and a refusal is
 * thrown. The service makes one ride of a quote, however often it is asked.
 */
export async function requestRide(
  { quoteId, paymentMethod, userId, isFree }: Wish,
  deed: Parameters<typeof tell>[2],
): Promise<RequestedRide | null> {
  if (isFree) await mustBeFree();
  let ride: RideRequest;
  try {
    ride = await tell<RideRequest>('/client/ride-requests', { quoteId, paymentMethod }, deed);
  } catch (failure) {
    return findRide(failure);
  }
  if (!isLiveRideRequest(ride)) {
    throw new Error('La solicitud anterior terminó. Puedes volver a buscar.');
  }
  const method = rememberedRidePayment(paymentMethod);
  if (method && userId && !ride.demo) {
    void setStoredItem(lastRidePaymentKey(userId), method).catch(() => undefined);
  }
  return { ride, isFound: false };
}

/** Another phone of theirs, or a reserved ride, may have used it since: nobody pays what was free. */
async function mustBeFree(): Promise<void> {
  const summary = await askNow(passengerQueries, passengerKeys.accessWallet, readAccessWallet);
  if (summary?.wallet.freeRides) return;
  throw new Error('Tu viaje gratis ya se usó. Revisa el total y confirma nuevamente.');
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
