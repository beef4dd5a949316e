import { insist } from '@/core/api/insist';
import { read } from '@/core/api/read';
import { tell } from '@/core/api/tell';
import { passengerKeys } from '@/core/data/keys';
import { passengerQueries } from '@/core/data/queryClient';
import { pause } from '@/core/tools/pause';
import { identifiedRows } from '@/core/tools/rows';
import { messageOf } from '@/core/tools/useAction';
import { links } from '@/device/links';
import { dialled } from '@/domain/phones';
import type { CancelReason, RideRequest } from '@/domain/rides';
import { codeOf } from '@/domain/tripPayment';

import type { WishTexts } from '../automatic/rules';
import { ridePath } from '../ridePath';
import { isCompletedRide, isLiveRideRequest } from '../stage';
import { callForHelp } from './callForHelp';
import { canCancel, canSearchAgain, driverPhoneOf, sosOf } from './figures';
import type { RideTools } from './rideTools';
import type { RideDialog } from './state';

const WAKES_MS = 2000;

/**
 * The passenger's actions during and after a ride. While one is being sent, pressing its button
 * again does nothing.
 */
export function createRideActions(tools: RideTools) {
  const { store, get, set, say, adoptRide, settle, close, refresh } = tools;

  const open = (dialog: RideDialog) =>
    set({ dialogs: [...get().dialogs.filter((each) => each !== dialog), dialog] });
  const shut = (dialog: RideDialog) =>
    set({ dialogs: get().dialogs.filter((each) => each !== dialog) });

  /**
   * Closes a dialog once another screen is in front. Before that, the next dialog would briefly
   * appear in its place.
   */
  function shutWhenLeft(dialog: RideDialog) {
    const stop = store.subscribe(
      ({ isSeen }) => isSeen,
      (isSeen) => {
        if (isSeen) return;
        stop();
        shut(dialog);
      },
    );
  }

  function requestCancelRide() {
    if (!canCancel(get())) return;
    set({ cancelReason: '' });
    open('cancel');
  }

  /**
   * Cancels the ride before the passenger has boarded. If they want another vehicle, this returns
   * the parameters for the new search.
   */
  async function cancelSearch(searchAgain = false): Promise<SearchAgain | null> {
    const { ride, cancelling, cancelReason } = get();
    if (!ride || cancelling || (searchAgain && !canSearchAgain({ ride }))) return null;
    set({ cancelling: true });
    say('');
    try {
      const reason =
        cancelReason && !ride.demo ? `?reason=${encodeURIComponent(cancelReason)}` : '';
      const { isRefunded } = await endRide(ride.id, reason);
      settle(ride.id, 'CANCELLED', isRefunded);
      void passengerQueries.invalidateQueries();
      return searchAgain ? searchAgainParams(ride, isRefunded) : null;
    } catch (failure) {
      shut('cancel');
      // If the ride has ended in the meantime, keep the message that says why, instead of this
      // error.
      if (!get().over.has(ride.id)) say(messageOf(failure, 'No pudimos cancelar el viaje.'));
      void passengerQueries.invalidateQueries({ queryKey: passengerKeys.activeRide });
      return null;
    } finally {
      set({ cancelling: false });
    }
  }

  /** If the call fails, reads the ride to find out whether it has been cancelled anyway. */
  async function endRide(rideId: string, query: string) {
    const path = ridePath(rideId);
    const answer = await insist<Partial<RideRequest> | null>(
      path + query,
      {},
      { method: 'DELETE' },
    ).catch(async (failure) => {
      const now = await read<RideRequest>(path, { retry: false }).catch(() => null);
      if (now && isCancelled(now)) return now;
      // Adopt the ride before reporting the error, since a ride that has moved on clears the
      // message.
      if (now) adoptRide(now);
      throw failure;
    });
    if (!isCancelled(answer)) {
      throw new Error('No se confirmó la cancelación. Actualiza el viaje antes de solicitar otro.');
    }
    return { isRefunded: codeOf(answer?.paymentStatus) === 'REFUNDED' };
  }

  async function submitRating() {
    const { ride, isSendingRating, rating, comment } = get();
    if (!ride || isSendingRating) return;
    set({ isSendingRating: true });
    say('');
    try {
      const rated = await tell<RideRequest>(ridePath(ride.id, 'rate'), {
        rating,
        comment: comment.trim(),
      });
      adoptRide(rated);
      endRating();
    } catch (failure) {
      // The rating may have been saved, and only its answer lost.
      await refresh().catch(() => undefined);
      if (get().ride?.id === ride.id && get().ride?.driverRating) endRating();
      else say(messageOf(failure, 'No pudimos guardar tu calificación.'));
    } finally {
      set({ isSendingRating: false });
    }
  }

  /**
   * Opens the rating of a finished trip after a tap on its notification, even if the passenger has
   * already closed that trip.
   */
  async function askRating(rideId: string) {
    const look = () => read<RideRequest>(ridePath(rideId), { retry: false });
    // The tap may have woken the phone, which then has no connection for a moment.
    const lookAgain = () => pause(WAKES_MS).then(look);
    const ride = await look()
      .catch(lookAgain)
      .catch(() => null);
    const { ride: shown, over, dialogs } = get();
    if (!ride || !isCompletedRide(ride) || ride.driverRating || isLiveRideRequest(shown)) return;
    set({ over: new Map([...over].filter(([id]) => id !== rideId)) });
    if (adoptRide(ride) && !dialogs.includes('safety')) open('rating');
  }

  function endRating() {
    set({ comment: '' });
    shut('rating');
  }

  async function activateEmergency() {
    const { ride, isSendingSos } = get();
    if (!ride || isSendingSos) return;
    const rideId = ride.id;
    // If a second call for help fails, keep the case of the first one, so that the passenger can
    // still open its chat.
    const known = sosOf(get())?.answer ?? null;
    set({ isSendingSos: true, sos: { rideId, answer: known, error: '' } });
    try {
      set({ sos: { rideId, answer: await callForHelp(ride), error: '' } });
    } catch (failure) {
      const reason = messageOf(failure, 'No pudimos activar SOS. Intenta nuevamente.');
      const error = `Si corres peligro, llama al 911. ${reason}`;
      set({ sos: { rideId, answer: known, error } });
    } finally {
      set({ isSendingSos: false });
    }
  }

  async function toggleFavoriteDriver() {
    const { ride, isSendingFavorite, favoriteDriverIds } = get();
    const id = ride?.matchedJourney?.driver?.id;
    if (!id || isSendingFavorite) return;
    const isFavorite = favoriteDriverIds.includes(id);
    set({ isSendingFavorite: true });
    try {
      const path = `/client/favorite-drivers/${encodeURIComponent(id)}`;
      await insist(path, {}, { method: isFavorite ? 'DELETE' : 'POST' });
      const others = get().favoriteDriverIds.filter((each) => each !== id);
      set({ favoriteDriverIds: isFavorite ? others : [id, ...others] });
    } catch (failure) {
      await readFavorites();
      const isDone = get().favoriteDriverIds.includes(id) !== isFavorite;
      if (!isDone) say(messageOf(failure, 'No pudimos actualizar tus favoritos.'));
    } finally {
      set({ isSendingFavorite: false });
    }
  }

  async function readFavorites() {
    const rows = await read<unknown>('/client/favorite-drivers', { retry: false }).catch(
      () => null,
    );
    if (rows) set({ favoriteDriverIds: identifiedRows(rows).map(({ id }) => id) });
  }

  async function callDriver() {
    const number = dialled(driverPhoneOf(get().ride));
    if (!number) {
      say('El conductor no tiene un teléfono disponible en este viaje.');
      return;
    }
    await links.dial(number).catch(() => say('No pudimos abrir el marcador del teléfono.'));
  }

  async function callEmergencyContact(phone: string) {
    const number = dialled(phone);
    if (number) await links.dial(number).catch(() => undefined);
  }

  return {
    open,
    shut,
    shutWhenLeft,
    say,
    refresh,
    requestCancelRide,
    cancelSearch,
    chooseCancelReason: (reason: CancelReason) =>
      set({ cancelReason: get().cancelReason === reason ? '' : reason }),
    submitRating,
    askRating,
    /** Keeps the comment, since a stray tap beside the sheet closes it, too. */
    closeRating: () => shut('rating'),
    rate: (rating: number) => set({ rating }),
    comment: (comment: string) => set({ comment }),
    activateEmergency,
    callEmergencyContact,
    toggleFavoriteDriver,
    readFavorites,
    callDriver,
    dismissPaidNotice: () => set({ paidNoticeIsWanted: false }),
    dismissArrival: () => set({ arrivalIsShown: false }),
    toggleWalkMap: () => set({ walkMapIsFree: !get().walkMapIsFree }),
    /**
     * Allows the service to detect by position that the passenger is aboard, and to charge the fare
     * then. A second call withdraws this.
     */
    toggleAutoBoarding: () => {
      const { ride, autoBoardingRideId } = get();
      set({ autoBoardingRideId: autoBoardingRideId === ride?.id ? null : (ride?.id ?? null) });
    },
    closeRide: close,
  };
}

const isCancelled = (ride: Partial<RideRequest> | null) =>
  ride?.status === 'CANCELLED' || ride?.status === 'EXPIRED';

/**
 * The parameters for "/passenger/automatic-request": the same trayecto and direction, but another
 * vehicle.
 */
function searchAgainParams(ride: RideRequest, isRefunded: boolean) {
  const { quickTarget: target } = ride;
  const wishes: WishTexts = {
    seats: String(ride.riderCount || ride.partySize || 1),
    comfort: target.automaticComfort || ride.comfortPreference || 'ANY',
    payment: isRefunded ? 'KELTO_BALANCE' : ride.paymentMethod || '',
  };
  return {
    ...wishes,
    routeId: target.routeId,
    targetZoneId: target.targetZoneId,
    targetLabel: ride.matchedJourney?.targetZone?.name || 'Sentido del viaje anterior',
    routeName: 'Mismo trayecto',
    refund: isRefunded ? '1' : '0',
    excludeUnitId: target.unitId ?? '',
  };
}
export type SearchAgain = ReturnType<typeof searchAgainParams>;
