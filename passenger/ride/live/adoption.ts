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

/**
 * The dialogs that stay open when the trip ends. A passenger who calls for help while getting off
 * still needs the safety dialog.
 */
const STAY_AFTER_TRIP: readonly RideDialog[] = ['rating', 'payment', 'safety'];

const END_TEXTS: Record<RideEnd['reason'], string> = {
  CANCELLED,
  EXPIRED: 'Puedes intentarlo de nuevo.',
  NO_SHOW: CANCELLED,
  GONE,
};

/**
 * Says why the ride ended, unless the passenger cancelled it. Then says that the money is back in
 * their balance, or what they can do next.
 */
function endText(reason: RideEnd['reason'], isRefunded: boolean, why: string): string {
  const cause = why || (reason === 'EXPIRED' ? NOT_FOUND : '');
  return `${cause} ${isRefunded ? REFUNDED : END_TEXTS[reason]}`.trim();
}

/**
 * Every record of a ride goes through here, whether it comes from an action, a poll or an event. A
 * ride that is over stays over, whatever late answers say.
 */
export function createAdoption(store: LiveRideStore) {
  const completed = new Set<string>();
  const { getState: get, setState: set } = store;

  /**
   * True once the account has left the phone. Answers that arrive later must not be shown to the
   * next one.
   */
  let hasLeft = false;

  /** Adopts a record of the ride. Returns false if the record is ignored. */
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
    // Reset everything that belongs to the previous ride. An open "Sí, cancelar", for example, must
    // not cancel the new one.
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
    // Once the passenger has boarded or the trip has ended, earlier messages no longer apply.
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

  /**
   * Ends a ride that had no trip, or that the service no longer knows. The passenger can then
   * request another one.
   */
  function settle(rideId: string, reason: RideEnd['reason'], isRefunded = false, why = '') {
    const { ride: shown, over } = get();
    if (over.has(rideId)) return;
    const message = endText(reason, isRefunded, why);
    set({ over: new Map(over).set(rideId, message) });
    forgetActive(rideId);
    endTracking();
    refreshTripsAndMoney();
    // A late event about an older ride, such as its refund, has nothing to do with the current one.
    if (shown?.id !== rideId) return;
    set({
      ride: null,
      order: null,
      dialogs: [],
      message,
      end: { rideId, reason, isRefunded },
    });
  }

  /** Closes a ride that the passenger has finished with. */
  function close(rideId: string) {
    const { ride, over } = get();
    set({
      ride: null,
      // Mark only a completed trip as over. A search that seems to have expired may have been
      // accepted by a driver while the phone had no connection.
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

/**
 * Puts the ride into the shared cache, from which the home, the planner and the automatic request
 * read the active one.
 */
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

/** Loads the passenger's trips and money again. Both change when a ride is paid or over. */
export function refreshTripsAndMoney() {
  const { personalActivity, completedTrips, accessWallet, transactions } = passengerKeys;
  for (const queryKey of [personalActivity, completedTrips, accessWallet, transactions]) {
    void passengerQueries.invalidateQueries({ queryKey });
  }
}
