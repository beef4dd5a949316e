import { ageOf } from '@/core/tools/ageOf';
import { follow } from '@/core/tools/follow';
import type { RideRequest } from '@/domain/rides';

import type { RideEnd } from '../live/state';
import { isCompletedRide } from '../stage';
import type { Destinations } from './destinations';
import type { Handovers } from './handovers';
import type { Origin } from './origin';
import { isQuickDock } from './quoteFigures';
import type { Quotes } from './quotes';
import { NO_CHOICES, type Step } from './state';
import { losesPickup, takenOver } from './takenOver';
import type { PlanWork } from './work';

/** By then the passenger has made the trip that they had planned, in one way or another. */
export const LONG_AWAY_MS = 2 * 3_600_000;

interface Tools {
  quotes: Quotes;
  origin: Origin;
  destinations: Destinations;
  handovers: Handovers;
  /** Whether the passenger looks at this plan. */
  isInFront(): boolean;
}

/** What is left of a plan after a ride: the same trip once more when nobody came, and nothing after a trip. */
export function createAfterRide(work: PlanWork, tools: Tools) {
  const { live, get, set } = work;
  const { quotes, origin, destinations, handovers, isInFront } = tools;

  /** The last ride that the plan has followed. */
  let followed = {
    isOn: false,
    /** When the plan began to follow it. */
    since: 0,
    /** It came of this plan, and not of another screen's or phone's. */
    isOwn: false,
    /** Its search had been given up: the passenger may have planned another trip since, which stays. */
    isGivenUp: false,
  };

  /** Nothing of this plan goes into the next one. News of the last ride may stay readable. */
  function forgetPlan({ keepsNews = false } = {}) {
    const { message } = live.store.getState();
    handovers.forget();
    destinations.clearDestination();
    set({ ...NO_CHOICES, originIsPinned: false, meetingMapIsOpen: false, termsAreAsked: false });
    // The place that was chosen on the map would go on being shown as the start.
    if (isInFront()) void origin.locateOrigin();
    if (keepsNews) live.actions.say(message);
  }

  /** The plan follows the ride, so that the next one can begin from there. */
  function followRide(ride: RideRequest | null) {
    const { end, givenUpQuoteId } = live.store.getState();
    if (!ride) {
      // The passenger has closed a finished trip, on whichever screen.
      if (!followed.isOn || end) return;
      followed.isOn = false;
      forgetPlan();
      return;
    }
    // It may be an earlier trip that is only to be rated: the next plan stays for afterwards.
    if (isCompletedRide(ride)) return;
    const plan = get();
    const isOwn = ride.quoteId !== undefined && ride.quoteId === plan.quote?.quoteId;
    const isGivenUp = ride.quoteId === givenUpQuoteId;
    followed = { isOn: true, since: Date.now(), isOwn, isGivenUp };
    if (isGivenUp) return;
    set(takenOver(ride, plan, isOwn));
    // Otherwise that pickup would go on being shown as the start, and the next price be asked from there.
    if (losesPickup(ride, plan) && isInFront()) void origin.locateOrigin();
  }

  /** The ride ended without a trip: the passenger can ask again, with the same wishes. */
  function resume(end: RideEnd) {
    const isOwn = followed.isOn && followed.isOwn;
    followed.isOn = false;
    const { message } = live.store.getState();
    if (handovers.takeLate()) {
      live.actions.say(message);
      return;
    }
    const { isDirect, destination, route, params, stage, isRequesting } = get();
    // Whoever has asked again, and got the same ride, would go on waiting for a search that is over.
    if (followed.isGivenUp && (isRequesting || stage !== 'SEARCHING')) return;
    // The screen for one vehicle would be empty without its request.
    const isOld = !isDirect && ageOf(followed.since) > LONG_AWAY_MS;
    // Another screen asked for it, or it was long ago, or there is no trip that could be asked for again.
    if (!destination || isOld || !(isInFront() || isOwn)) {
      forgetPlan({ keepsNews: true });
      return;
    }
    quotes.drop();
    set({
      // The last message was about the ride that is over, and would hide why that one ended.
      message: '',
      // Another transfer would be money sent for nothing.
      ...(end.isRefunded && { paymentMethod: 'KELTO_BALANCE', paymentIsChosen: true }),
    });
    if (route || params.quickFlexible) {
      // A ride that another phone asked for has left no price here: the second step asks for one.
      const hasPrice = get().quote !== null;
      const step: Step = isQuickDock(get()) || end.reason === 'GONE' || !hasPrice ? 2 : 3;
      set({ stage: 'READY', step });
      return;
    }
    set({ stage: 'PLANNING', step: 1 });
    // Of a ride that was taken over only its destination is known.
    void destinations.routeThenQuote(destination).catch(() => {
      const { stage, isRouting } = get();
      // On a slow line the passenger may have gone on with another plan or ride by now, which stays as it is.
      const isCurrent = get().destination === destination && live.store.getState().end === end;
      if (!isCurrent || stage !== 'PLANNING' || isRouting) return;
      destinations.clearDestination();
      live.actions.say(message);
    });
  }

  return {
    forgetPlan,
    followRides(): () => void {
      // A ride that was over before has nothing to do with this plan.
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
            // What was said about the plan or the search is old news.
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
