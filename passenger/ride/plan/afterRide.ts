import { serviceNow } from '@/core/api/serviceTime';
import { ageOf } from '@/core/tools/ageOf';
import { follow } from '@/core/tools/follow';
import type { RideRequest } from '@/domain/rides';

import type { RideEnd } from '../live/state';
import { isCompletedRide } from '../stage';
import type { Destinations } from './destinations';
import type { Handovers } from './handovers';
import type { Origin } from './origin';
import type { PlanTools } from './planTools';
import { isQuickDock, isQuoteValid } from './quoteFigures';
import type { Quotes } from './quotes';
import { NO_CHOICES, type Step } from './state';
import { losesPickup, takenOver } from './takenOver';

/**
 * After this time, a plan is outdated: the passenger has probably made the trip in some other way.
 */
export const LONG_AWAY_MS = 2 * 3_600_000;

interface Parts {
  quotes: Quotes;
  origin: Origin;
  destinations: Destinations;
  handovers: Handovers;
  /** Whether the passenger is looking at this plan. */
  isInFront(): boolean;
}

/**
 * What remains of a plan after a ride. If the ride ended without a trip, the passenger can request
 * the same one again. After a trip, nothing remains.
 */
export function createAfterRide(tools: PlanTools, parts: Parts) {
  const { live, get, set } = tools;
  const { quotes, origin, destinations, handovers, isInFront } = parts;

  /** The last ride that the plan has followed. */
  let followed = {
    isOn: false,
    /** When the plan started to follow it. */
    since: 0,
    /** Whether it was requested from this plan, not on another screen or phone. */
    isOwn: false,
    /**
     * Whether its search had been given up. The passenger may have planned another trip since, so
     * the ride doesn't change the plan.
     */
    isGivenUp: false,
  };

  /**
   * Empties the plan, so that nothing of it goes into the next one. With `keepsNews`, the message
   * about the last ride stays.
   */
  function forgetPlan({ keepsNews = false } = {}) {
    const { message } = live.store.getState();
    handovers.forget();
    destinations.clearDestination();
    set({ ...NO_CHOICES, originIsPinned: false, meetingMapIsOpen: false, termsAreAsked: false });
    // Otherwise, the place chosen on the map would still be shown as the pickup.
    if (isInFront()) void origin.locateOrigin();
    if (keepsNews) live.actions.say(message);
  }

  /** Copies the ride into the plan, so that the next one can start from there. */
  function followRide(ride: RideRequest | null) {
    const { end, givenUpQuoteId } = live.store.getState();
    if (!ride) {
      // The passenger has closed a finished trip, on this screen or another one.
      if (!followed.isOn || end) return;
      followed.isOn = false;
      forgetPlan();
      return;
    }
    // This may be an earlier trip that only has to be rated. Keep the next plan for afterwards.
    if (isCompletedRide(ride)) return;
    const plan = get();
    const isOwn = ride.quoteId !== undefined && ride.quoteId === plan.quote?.quoteId;
    const isGivenUp = ride.quoteId === givenUpQuoteId;
    followed = { isOn: true, since: Date.now(), isOwn, isGivenUp };
    if (isGivenUp) return;
    set(takenOver(ride, plan, isOwn));
    // Otherwise, the old pickup would still be shown, and used for the next price.
    if (losesPickup(ride, plan) && isInFront()) void origin.locateOrigin();
  }

  /** The ride has ended without a trip. Lets the passenger request the same one again. */
  function resume(end: RideEnd) {
    const isOwn = followed.isOn && followed.isOwn;
    followed.isOn = false;
    const { message } = live.store.getState();
    if (handovers.takeLate()) {
      live.actions.say(message);
      return;
    }
    const { isDirect, destination, route, params, stage, isRequesting } = get();
    // Leave the plan alone if the ride's search had been given up. But if the passenger has
    // requested again and got this same ride, go on: otherwise, they would wait for a search that
    // is over.
    if (followed.isGivenUp && (isRequesting || stage !== 'SEARCHING')) return;
    // The screen for a chosen vehicle keeps its plan, because it would be empty without it.
    const isOld = !isDirect && ageOf(followed.since) > LONG_AWAY_MS;
    // There is no destination to request again, it was long ago, or the ride came from another
    // screen while this one isn't in front.
    if (!destination || isOld || !(isInFront() || isOwn)) {
      forgetPlan({ keepsNews: true });
      return;
    }
    quotes.drop();
    set({
      // Clear the plan's own message. It is about the ride that is over, and would hide why that
      // ended.
      message: '',
      // The money is in the balance now, so another transfer would be for nothing.
      ...(end.isRefunded && { paymentMethod: 'KELTO_BALANCE', paymentIsChosen: true }),
    });
    if (route || params.quickFlexible) {
      // The second step requests a new price. There is none here if the ride was requested on another
      // phone, and after a long search, the last one has expired.
      const hasPrice = isQuoteValid({ ...get(), nowMs: serviceNow() });
      const step: Step = isQuickDock(get()) || end.reason === 'GONE' || !hasPrice ? 2 : 3;
      set({ stage: 'READY', step });
      return;
    }
    set({ stage: 'PLANNING', step: 1 });
    // If the ride came from another screen or phone, only its destination is known, not the route.
    void destinations.routeThenQuote(destination).catch(() => {
      const { stage, isRouting } = get();
      // On a slow connection, the passenger may already have another plan or ride, which must stay
      // as it is.
      const isCurrent = get().destination === destination && live.store.getState().end === end;
      if (!isCurrent || stage !== 'PLANNING' || isRouting) return;
      destinations.clearDestination();
      live.actions.say(message);
    });
  }

  return {
    forgetPlan,
    followRides(): () => void {
      // Ignore a ride that had already ended when this plan started.
      const { end: formerEnd } = live.store.getState();
      const stops = [
        follow(
          live.store,
          ({ ride }) => [
            ride?.id,
            // The passenger may have agreed with the driver on another destination.
            ride?.destinationLat,
            ride?.destinationLng,
          ],
          () => followRide(live.store.getState().ride),
        ),
        follow(
          live.store,
          ({ ride }) => [ride?.id, ride?.status],
          ([id]) => {
            // Messages about the plan or the search are outdated now.
            if (id) set({ message: '' });
          },
        ),
        follow(
          live.store,
          ({ end }) => end,
          (end) => {
            if (end && end !== formerEnd) resume(end);
          },
        ),
      ];
      return () => stops.forEach((stop) => stop());
    },
  };
}
