import { api } from '@/core/api/client';
import { insist } from '@/core/api/insist';
import { read } from '@/core/api/read';
import { tell } from '@/core/api/tell';
import { passengerKeys } from '@/core/data/keys';
import { passengerQueries } from '@/core/data/queryClient';
import { pause } from '@/core/tools/pause';
import { identifiedRows } from '@/core/tools/rows';
import { messageOf } from '@/core/tools/useAction';
import { links } from '@/device/links';
import type { RideRequest } from '@/domain/rides';
import { codeOf } from '@/domain/tripPayment';

import type { WishTexts } from '../automatic/rules';
import { ridePath } from '../ridePath';
import { isCompletedRide, isLiveRideRequest } from '../stage';
import { callForHelp } from './callForHelp';
import { canCancel, canSearchAgain, dialled, driverPhoneOf, sosOf } from './figures';
import type { CancelReason, RideDialog } from './state';
import type { RideWork } from './work';

const ANSWER_MS = 20_000;
const WAKES_MS = 2000;

/** What the passenger does with a running or finished ride. Each is sent once, however often it is pressed. */
export function createRideActions(work: RideWork) {
  const { store, get, set, say, adoptRide, settle, close, refresh } = work;

  const open = (dialog: RideDialog) =>
    set({ dialogs: [...get().dialogs.filter((each) => each !== dialog), dialog] });
  const shut = (dialog: RideDialog) =>
    set({ dialogs: get().dialogs.filter((each) => each !== dialog) });

  /** Closes a dialog once another screen is in front: before that, the next dialog would flash up in its place. */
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
   * Ends the ride before it has begun. Yields what the screen of the next search is told, when the
   * passenger wants another vehicle.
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
      // When the ride has ended meanwhile, its passenger reads why, and not that it can't be cancelled.
      if (!get().over.has(ride.id)) say(messageOf(failure, 'No pudimos cancelar el viaje.'));
      void passengerQueries.invalidateQueries({ queryKey: passengerKeys.activeRide });
      return null;
    } finally {
      set({ cancelling: false });
    }
  }

  /** When the answer was lost, the ride itself tells whether it has ended. */
  async function endRide(rideId: string, query: string) {
    const path = ridePath(rideId);
    const options = { method: 'DELETE', timeout: ANSWER_MS };
    const answer = await api<Partial<RideRequest> | null>(path + query, options, false).catch(
      async (failure) => {
        const now = await read<RideRequest>(path, { retry: false }).catch(() => null);
        if (now && isCancelled(now)) return now;
        // The ride is taken before the failure is told, since a ride's next part clears the message.
        if (now) adoptRide(now);
        throw failure;
      },
    );
    if (!isCancelled(answer)) {
      throw new Error('No se confirmó la cancelación. Actualiza el viaje antes de solicitar otro.');
    }
    return { isRefunded: codeOf(answer?.paymentStatus) === 'REFUNDED' };
  }

  async function submitRating() {
    const { ride, ratingIsSent, rating, comment } = get();
    if (!ride || ratingIsSent) return;
    set({ ratingIsSent: true });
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
      set({ ratingIsSent: false });
    }
  }

  /** A notice asks how a trip was, also one that is closed already. */
  async function askRating(rideId: string) {
    const look = () => read<RideRequest>(ridePath(rideId), { retry: false });
    // A tap on a notice wakes the phone, which may have no line for a moment.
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
    const { ride, sosIsSent } = get();
    if (!ride || sosIsSent) return;
    const rideId = ride.id;
    // When a second call for help fails, the contact to those who heard the first one stays.
    const known = sosOf(get())?.answer ?? null;
    set({ sosIsSent: true, sos: { rideId, answer: known, error: '' } });
    try {
      set({ sos: { rideId, answer: await callForHelp(ride), error: '' } });
    } catch (failure) {
      const error = messageOf(failure, 'No pudimos activar SOS. Intenta nuevamente.');
      set({ sos: { rideId, answer: known, error } });
    } finally {
      set({ sosIsSent: false });
    }
  }

  async function toggleFavoriteDriver() {
    const { ride, favoriteIsSent, favoriteDriverIds } = get();
    const id = ride?.matchedJourney?.driver?.id;
    if (!id || favoriteIsSent) return;
    const isFavorite = favoriteDriverIds.includes(id);
    set({ favoriteIsSent: true });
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
      set({ favoriteIsSent: false });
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

  async function callEmergencyContact() {
    const number = dialled(sosOf(get())?.answer?.emergencyPhone ?? '');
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
    /** What was typed stays: a stray tap beside the sheet closes it too. */
    closeRating: () => shut('rating'),
    rate: (rating: number) => set({ rating }),
    comment: (comment: string) => set({ comment }),
    activateEmergency,
    callEmergencyContact,
    toggleFavoriteDriver,
    readFavorites,
    callDriver,
    dismissPaidNotice: () => set({ paidNoticeIsWanted: false }),
    dismissArrival: () => set({ arrivalIsTold: false }),
    toggleWalkMap: () => set({ walkMapIsFree: !get().walkMapIsFree }),
    /** Lets the service tell from the position that the passenger is aboard, and take the fare. */
    toggleAutoBoarding: () => {
      const { ride, autoBoardingRideId } = get();
      set({ autoBoardingRideId: autoBoardingRideId === ride?.id ? null : (ride?.id ?? null) });
    },
    closeRide: close,
  };
}

const isCancelled = (ride: Partial<RideRequest> | null) =>
  ride?.status === 'CANCELLED' || ride?.status === 'EXPIRED';

/** What "/passenger/automatic-request" is told: the same way once more, without this vehicle. */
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
