import { lastRidePaymentKey } from '@/core/storage/keys';
import { getStoredItem } from '@/core/storage/secureItems';
import { follow } from '@/core/tools/follow';
import type { PickupMode } from '@/domain/rides';

import { rememberedRidePayment } from '../payment/paymentMethods';
import { isLiveRideRequest } from '../stage';
import type { Destinations } from './destinations';
import type { Origin } from './origin';
import { NO_ADDRESS, NO_CUSTOM_PICKUP, type PlannerParams } from './params';
import type { PlanTools } from './planTools';
import { isExclusive, isQuickDock, isServerDemo } from './quoteFigures';
import type { Quotes } from './quotes';
import { NO_CHOICES, NO_DESTINATION, type PlannerPlace, type PlanState } from './state';

interface Parts {
  quotes: Quotes;
  origin: Origin;
  destinations: Destinations;
  isBusy(): boolean;
  /** Empties the plan, but keeps the message about the last ride. */
  beginAgain(): void;
}

const sameValue = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);

/**
 * Takes the vehicles, places and wishes that other screens pass to the planner. Each one is taken
 * only once.
 */
export function createHandovers(
  tools: PlanTools,
  { quotes, origin, destinations, isBusy, beginAgain }: Parts,
) {
  const { store, live, get, set, say } = tools;
  /**
   * The nonces received so far. Going back in a browser leads to an old address, which must not
   * empty the plan again.
   */
  const heard = new Set<string>();
  let lastCustomNonce = '';
  /**
   * The wishes for a private ride or a pickup at the door, until the passenger has chosen a
   * destination.
   */
  let pending: {
    payment: PlanState['paymentMethod'];
    pickup: PickupMode;
    previous: PlannerPlace | null;
  } | null = null;
  /**
   * The parameters from before a vehicle that was passed during a ride. That vehicle can't be taken
   * until the ride is over.
   */
  let untaken: PlannerParams | null = null;
  const hasLiveRide = () => isLiveRideRequest(live.store.getState().ride);

  /**
   * Closes a finished trip or an expired search that is still shown. It would cover the new
   * request.
   */
  function uncover() {
    const { ride } = live.store.getState();
    if (ride) live.actions.closeRide(ride.id);
  }

  /**
   * Takes the parameters of the address. The vehicle comes first, because it starts a new plan, and
   * the places belong to that one.
   */
  function hear(params: PlannerParams) {
    const before = get().params;
    set({ params });
    // A link to this screen replaces all its parameters. One without a nonce doesn't count as a new
    // nonce.
    const isNewNonce = params.quickNonce !== '' && !heard.has(params.quickNonce);
    heard.add(params.quickNonce);
    const isAimed = (params.quickUnitId || params.demoUnitId) && params.quickNonce;
    const isFree = !hasLiveRide() && !isBusy();
    if (isNewNonce && !isAimed && isFree) beginAgain();
    const { q, qPlace } = params;
    if (q && q !== before.q) {
      if (isFree) {
        uncover();
        beginAgain();
        if (qPlace) {
          const { latitude: lat, longitude: lng } = qPlace.point;
          const place = { label: qPlace.label, address: q, lat, lng };
          void destinations.chooseSavedPlace({ ...place, id: '', kind: 'CUSTOM' });
        } else destinations.typeDestination(q);
      }
      // Clear it, so that the same saved place counts as new when it is tapped again.
      tools.doors().setParams(NO_ADDRESS);
    }

    const aim = ({ quickNonce, quickUnitId, demoUnitId }: PlannerParams) => [
      quickNonce,
      quickUnitId,
      demoUnitId,
    ];
    const isNewAim = !sameValue(aim(params), aim(before));
    if (isNewAim) untaken = isAimed && hasLiveRide() ? (untaken ?? before) : null;
    if (isNewAim && isAimed) beginAimed(params);
    if (params.custom.nonce !== lastCustomNonce) takeCustomPickup();
    if (hasLiveRide()) return;

    const { mapOrigin, mapDestination, mapPicked } = params;
    const isPicked = mapPicked !== '' && mapPicked !== before.mapPicked;
    const isNew = (name: 'mapOrigin' | 'mapDestination') => {
      if (isNewNonce) return true;
      if (!isPicked) return !sameValue(params[name], before[name]);
      return mapPicked.startsWith(name === 'mapOrigin' ? 'origin' : 'destination');
    };
    // After a reload, the page no longer knows the destination, so take it from the address.
    const isNewDestination = isNew('mapDestination') || (isPicked && !get().destination);
    if (mapOrigin && isNew('mapOrigin')) {
      void origin.pinOrigin(mapOrigin.point, mapOrigin.label);
      if (!mapDestination || !isNewDestination) void destinations.rerouteFrom(mapOrigin.point);
    }
    if (mapDestination && isNewDestination) {
      void destinations.takeMapPlace(mapDestination);
    }
  }

  function beginAimed({ quickUnitId, quickSeats, quickArrivalMode }: PlannerParams) {
    if (hasLiveRide()) return;
    uncover();
    quotes.drop();
    say('');
    set({
      ...NO_DESTINATION,
      ...NO_CHOICES,
      query: '',
      suggestions: [],
      partySize: quickUnitId ? quickSeats : 1,
      arrivalMode: quickArrivalMode,
    });
  }

  function takeCustomPickup() {
    const { custom } = get().params;
    if (!custom.nonce || custom.nonce === lastCustomNonce || hasLiveRide() || isBusy()) return;
    lastCustomNonce = custom.nonce;
    uncover();
    const { payment, pickup, comfort, isPrivate } = custom;
    pending = { payment, pickup, previous: get().destination };
    // This also discards a place that is still being looked up.
    destinations.clearDestination();
    set({
      rideType: isPrivate ? 'PRIVATE' : 'SHARED',
      // A pickup at the door requires all four seats, or a private ride.
      partySize: isPrivate ? custom.seats : 4,
      comfort,
      pickupChoice: pickup,
      arrivalMode: 'DIRECT',
      paymentMethod: payment,
      paymentIsChosen: payment !== null,
    });
    void origin.locateOrigin(true);
    tools.doors().setParams(NO_CUSTOM_PICKUP);
  }

  /** Restores the pending wishes, which choosing a destination has cleared. */
  function completeCustomPickup(destination: PlannerPlace | null) {
    if (!destination || !pending || destination === pending.previous || hasLiveRide()) return;
    const { pickup, payment } = pending;
    pending = null;
    if (!isExclusive(get())) return;
    set({
      pickupChoice: pickup,
      arrivalMode: 'DIRECT',
      ...(payment && { paymentMethod: payment, paymentIsChosen: true }),
    });
  }

  /** A request on a single page starts with the payment method of the last ride. */
  async function recallPayment([isWanted, userId]: ReturnType<typeof recalling>) {
    if (!isWanted || hasLiveRide()) return;
    const kept = await getStoredItem(lastRidePaymentKey(userId)).catch(() => null);
    const method = rememberedRidePayment(kept);
    const { paymentIsChosen, paymentMethod, params } = get();
    if (method && !paymentIsChosen && !paymentMethod && recalling(get())[2] === params.quickNonce) {
      set({ paymentMethod: method });
    }
  }

  return {
    hear,
    forget() {
      [pending, untaken] = [null, null];
      // Drop wishes that came during a ride, although they are still in the address.
      lastCustomNonce = get().params.custom.nonce;
    },
    /**
     * Takes what was passed while a ride still seemed to be on, although it had ended. Returns
     * whether the plan starts with that.
     */
    takeLate(): boolean {
      const { params } = get();
      const { nonce } = params.custom;
      if (!untaken && (!nonce || nonce === lastCustomNonce)) return false;
      set({ params: untaken ?? params });
      untaken = null;
      heard.delete(params.quickNonce);
      hear(params);
      return true;
    },
    followHandovers(): () => void {
      const stops = [
        follow(store, ({ destination }) => destination, completeCustomPickup),
        follow(store, recalling, (wanted) => void recallPayment(wanted)),
        // Wishes that came during a request are taken once it is over.
        follow(
          store,
          ({ isRequesting, isUnconfirmed }) => isRequesting || isUnconfirmed,
          (isOpen) => {
            if (!isOpen) takeCustomPickup();
          },
        ),
        follow(store, flexibleDemo, (isOrphaned) => {
          if (isOrphaned) say('La autorización de simulación no está disponible o venció.');
        }),
        follow(
          store,
          (state) =>
            isQuickDock(state) &&
            state.stage === 'READY' &&
            state.destination !== null &&
            state.step !== 2,
          (isAstray) => {
            if (isAstray) set({ step: 2 });
          },
        ),
      ];
      return () => stops.forEach((stop) => stop());
    },
  };
}

export type Handovers = ReturnType<typeof createHandovers>;

const flexibleDemo = ({ params, demo }: PlanState) =>
  params.demoFlexible && params.quickNonce !== '' && !demo;

const recalling = (state: PlanState) => {
  const { userId, params, demo } = state;
  const isWanted = isQuickDock(state) && userId !== '' && !demo && !isServerDemo(state);
  return [isWanted && params.quickNonce !== '', userId, params.quickNonce] as const;
};
