import { serviceNow } from '@/core/api/serviceTime';
import { passengerKeys } from '@/core/data/keys';
import { passengerQueries } from '@/core/data/queryClient';
import { stopPassengerPickupTracking } from '@/core/location/pickupTracking';
import type { RideRequest } from '@/domain/rides';
import { codeOf } from '@/domain/tripPayment';

import { isCompletedRide, isLiveRideRequest, type LooseRide } from '../stage';
import { isPassengerAwaitingPickup } from './awaitingPickup';
import { BEST_RATING, type LiveRideStore, type RideDialog, type RideEnd } from './state';

const NOT_FOUND = 'No encontramos un Kelto compatible a tiempo.';
export const GONE = 'La solicitud dejó de estar disponible. Vuelve al mapa.';
const CANCELLED = 'Viaje cancelado. Puedes solicitar otro KELTO.';
const REFUNDED =
  'Tu dinero volvió al Saldo KELTO. Puedes solicitar otro vehículo sin repetir el pago.';

/** These dialogs stay when the trip ends. Whoever asks for help as the driver lets them off still needs it. */
const STAY_AFTER_TRIP: readonly RideDialog[] = ['rating', 'payment', 'safety'];

const END_TEXTS: Record<RideEnd['reason'], string> = {
  CANCELLED,
  EXPIRED: 'Puedes intentarlo de nuevo.',
  NO_SHOW: CANCELLED,
  GONE,
};

/** First why there is no trip, unless its passenger gave it up, and then what became of the money. */
function endText(reason: RideEnd['reason'], isRefunded: boolean, why: string): string {
  const cause = why || (reason === 'EXPIRED' ? NOT_FOUND : '');
  return `${cause} ${isRefunded ? REFUNDED : END_TEXTS[reason]}`.trim();
}

/**
 * The one door for every record of the ride, however it reaches the phone: answers, polls, events. A
 * ride that is over stays over, whatever late answers say.
 */
export function createAdoption(store: LiveRideStore) {
  const completed = new Set<string>();
  const { getState: get, setState: set } = store;

  /** The account has left: what is still on its way must not be shown to the next one. */
  let hasLeft = false;

  /** Takes a record of the ride; true when it counts. */
  function adoptRide(record: RideRequest): boolean {
    const { ride: shown, over } = get();
    if (hasLeft || !record.id || over.has(record.id)) return false;
    const reason = endWithoutTrip(record);
    if (reason) {
      const isRefunded = codeOf(record.paymentStatus) === 'REFUNDED';
      settle(record.id, reason, isRefunded, record.endReason);
      return true;
    }
    if (isCompletedRide(record)) {
      const isOfOther = shown?.id !== record.id;
      if (isOfOther && isLiveRideRequest(shown)) return false;
      if (!completed.has(record.id)) refreshTripsAndMoney();
      completed.add(record.id);
      set({ dialogs: get().dialogs.filter((each) => STAY_AFTER_TRIP.includes(each)) });
    } else if (completed.has(record.id)) return false;

    const isNew = shown?.id !== record.id;
    // What is open, said or rated speaks of the ride before: "Sí, cancelar" must not end another one.
    const forNew = {
      end: null,
      order: null,
      orderError: '',
      walk: { meetingPointLabel: '' },
      tripRoute: null,
      dialogs: [],
      cancelling: false,
      message: '',
      rating: BEST_RATING,
      comment: '',
    };
    // And what was said on the way to the vehicle is old news aboard.
    const isNextPart = !isNew && record.status !== shown.status && record.status !== 'MATCHED';
    set({
      ride: record,
      toldAt: serviceNow(),
      ...(isNew && forNew),
      ...(isNextPart && { message: '' }),
    });
    shareActive(record);
    if (!isPassengerAwaitingPickup(record)) endTracking();
    void passengerQueries.invalidateQueries({ queryKey: passengerKeys.pickupTracking });
    return true;
  }

  /** The ride ended without a trip, or nobody knows it any more: the passenger may ask again. */
  function settle(rideId: string, reason: RideEnd['reason'], isRefunded = false, why = '') {
    const { ride: shown, over } = get();
    if (over.has(rideId)) return;
    const message = endText(reason, isRefunded, why);
    set({ over: new Map(over).set(rideId, message) });
    forgetActive(rideId);
    endTracking();
    refreshTripsAndMoney();
    // News of an old ride, such as its late refund, say nothing about the one that is being planned.
    if (shown?.id !== rideId) return;
    set({
      ride: null,
      order: null,
      dialogs: [],
      message,
      end: { rideId, reason, isRefunded },
    });
  }

  /** The passenger has read how the trip ended. */
  function close(rideId: string) {
    const { ride, over } = get();
    set({
      ride: null,
      // A driver may have taken a search that has run out by the clock, while the phone had no line.
      over: isCompletedRide(ride) ? new Map(over).set(rideId, '') : over,
      end: null,
      order: null,
      orderError: '',
      dialogs: [],
      paidNoticeIsWanted: false,
      walkMapIsFree: false,
      autoBoardingRideId: null,
      message: '',
    });
    forgetActive(rideId);
    void passengerQueries.invalidateQueries({ queryKey: passengerKeys.activeRide });
    refreshTripsAndMoney();
  }

  const leave = () => {
    hasLeft = true;
  };
  return { adoptRide, settle, close, leave };
}

export type Adoption = ReturnType<typeof createAdoption>;

const ENDS = ['CANCELLED', 'EXPIRED', 'NO_SHOW'] as const;

function endWithoutTrip(ride: LooseRide): RideEnd['reason'] | undefined {
  const codes = [codeOf(ride.status), codeOf(ride.ridePhase)];
  return ENDS.find((end) => codes.includes(end));
}

/** Hands the ride to the home, the tabs and all others that read the active one. */
export function shareActive(ride: RideRequest) {
  passengerQueries.setQueryData<RideRequest | null>(passengerKeys.activeRide, (known) => {
    if (isLiveRideRequest(ride)) return ride;
    return known && known.id !== ride.id && isLiveRideRequest(known) ? known : null;
  });
}

function forgetActive(rideId: string) {
  passengerQueries.setQueryData<RideRequest | null>(passengerKeys.activeRide, (known) =>
    known?.id === rideId ? null : known,
  );
}

const endTracking = () => void stopPassengerPickupTracking().catch(() => undefined);

/** What a ride changes for its passenger when it is paid or over: their trips, and their money. */
export function refreshTripsAndMoney() {
  const { personalActivity, completedTrips, accessWallet, transactions } = passengerKeys;
  for (const queryKey of [personalActivity, completedTrips, accessWallet, transactions]) {
    void passengerQueries.invalidateQueries({ queryKey });
  }
}
