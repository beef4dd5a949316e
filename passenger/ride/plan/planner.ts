import { followLineMessages } from '@/core/api/line';
import { serviceNow } from '@/core/api/serviceTime';
import { ageOf } from '@/core/tools/ageOf';
import { appState } from '@/device/app-state';
import type { LegalConsent } from '@/domain/legal';
import type { PickupMode } from '@/domain/rides';

import type { SearchAgain } from '../live/actions';
import type { LiveRide } from '../live/liveRide';
import type { RideEnd } from '../live/state';
import { isCompletedRide, isLiveRideRequest } from '../stage';
import { createAfterRide, LONG_AWAY_MS } from './afterRide';
import { createDestinations } from './destinations';
import { followDoubt } from './doubt';
import { createHandovers } from './handovers';
import { createOrigin } from './origin';
import { NOTHING_HANDED, type PlannerParams } from './params';
import { isQuickDock, isQuoteValid } from './quoteFigures';
import { createQuotes } from './quotes';
import { createRequest } from './request';
import { createPlanStore, type PlanState, type Step } from './state';
import { nextStep } from './steps';
import { followTyping } from './suggestions';
import { createTerms } from './terms';
import type { PlannerDoors, PlanWork } from './work';

const CLOCK_MS = 1000;

interface Options {
  userId: string;
  isDirect?: boolean;
  live: LiveRide;
  doors: () => PlannerDoors;
}

/**
 * A trip that a passenger plans: from where, to where, how, for how much. One for each screen that plans,
 * while all of them share the ride that comes of it.
 */
export function createPlanner({ userId, isDirect = false, live, doors }: Options) {
  const store = createPlanStore(isDirect, userId);
  const { getState: get, setState: set } = store;
  const work: PlanWork = {
    store,
    live,
    doors,
    get,
    set,
    say(message) {
      set({ message });
      if (live.store.getState().message) live.actions.say('');
    },
  };
  const terms = createTerms(work);
  const quotes = createQuotes(work, terms);
  const origin = createOrigin(work);
  const destinations = createDestinations(work, quotes, terms);
  const request = createRequest(work, quotes, terms);
  const handovers = createHandovers(work, {
    quotes,
    origin,
    destinations,
    isBusy: request.isBusy,
    beginAnew,
  });
  const { say } = work;
  const shownRide = () => live.store.getState().ride;
  let isInFront = false;
  /** When the passenger looked here last, and what they knew then of how a ride had ended. */
  let left: { at: number; end: RideEnd | null } | null = null;
  const { forgetPlan, followRides } = createAfterRide(work, {
    quotes,
    origin,
    destinations,
    handovers,
    isInFront: () => isInFront,
  });

  /** The passenger wants to go somewhere else than they had planned. */
  function beginAnew() {
    if (!get().demo) quotes.forgetDemo();
    forgetPlan({ keepsNews: true });
  }

  const goAway = () => {
    left ??= { at: Date.now(), end: live.store.getState().end };
  };
  /**
   * The tab stays open for days. Who comes back the next morning would be fetched at yesterday's pickup, pay for
   * yesterday's seats, and take yesterday's news for those of a ride that they wait for.
   */
  function comeBack() {
    const isOld = left !== null && ageOf(left.at) > LONG_AWAY_MS;
    const keepsNews = live.store.getState().end !== left?.end;
    left = null;
    const { quickUnitId, demoUnitId } = get().params;
    const isAimed = isDirect || quickUnitId !== '' || demoUnitId !== '';
    if (isOld && !isAimed && !request.isBusy() && !shownRide()) forgetPlan({ keepsNews });
  }

  function choose(change: Partial<PlanState>) {
    say('');
    set(change);
  }

  function resetPlanner(goesHome: boolean) {
    if (isLiveRideRequest(shownRide())) return;
    if (isDirect) {
      // What was asked for may hang for long on a bad line: that keeps nobody from choosing another vehicle.
      request.leaveSearch();
      doors().back();
      return;
    }
    if (request.isBusy()) return;
    if (goesHome && !get().demo) quotes.forgetDemo();
    forgetPlan();
    doors().setParams(NOTHING_HANDED);
    if (goesHome) doors().toHome();
  }

  /** The passenger has read how the trip ended. */
  function finishAndReturnHome() {
    const ride = shownRide();
    if (!ride || !isCompletedRide(ride)) return;
    live.actions.closeRide(ride.id);
    if (!isDirect) doors().setParams(NOTHING_HANDED);
    doors().toHome();
  }

  function returnToTravelMap() {
    if (isCompletedRide(shownRide())) finishAndReturnHome();
    else resetPlanner(true);
  }

  const actions = {
    ...terms,
    ...destinations,
    async acceptTerms(consent: LegalConsent): Promise<void> {
      const { step } = get();
      await terms.acceptTerms(consent);
      // Another step asks for the price by itself as it opens.
      if (get().step === step) void quotes.requote();
    },
    locateOrigin: origin.locateOrigin,
    requestRide: request.requestRide,
    retryQuote() {
      say('');
      return quotes.requote('No pudimos cotizar.');
    },
    dismissMessage: () => say(''),
    chooseRideType: (rideType: PlanState['rideType']) => choose({ rideType, pickupChoice: null }),
    chooseComfort: (comfort: PlanState['comfort']) => choose({ comfort }),
    chooseSeats: (partySize: number) => choose({ partySize, pickupChoice: null }),
    choosePickup: (pickupChoice: PickupMode) => choose({ pickupChoice }),
    chooseArrival: (arrivalMode: PlanState['arrivalMode']) => choose({ arrivalMode }),
    choosePayment(paymentMethod: PlanState['paymentMethod']) {
      set({ paymentMethod, paymentIsChosen: true });
      say('');
    },
    toggleMeetingMap: () => set({ meetingMapIsOpen: !get().meetingMapIsOpen }),
    goToStep: (step: Step) => set({ step }),
    advancePlanner() {
      const { step, message = '' } = nextStep(get());
      say(message);
      if (step) set({ step });
    },
    backPlanner() {
      const { step, params } = get();
      if (params.quickUnitId && step === 2) {
        returnToTravelMap();
        return;
      }
      say('');
      set({ step: Math.max(1, step - 1) as Step });
    },
    returnToTravelMap,
    returnToSearch() {
      const { quickUnitId, demoUnitId } = get().params;
      resetPlanner(Boolean(quickUnitId || demoUnitId));
    },
    finishAndReturnHome,
    /** Replaces the free drop-off with a place that the passenger chooses. */
    customizeQuickDestination() {
      if (!isQuickDock(get()) || request.isBusy() || isLiveRideRequest(shownRide())) return;
      destinations.clearDestination();
      doors().setParams({
        quickFlexible: '0',
        quickArrivalMode: 'DIRECT',
        quickSeats: String(get().partySize),
        quickNonce: String(Date.now()),
        destinationMapLat: '',
        destinationMapLng: '',
        destinationMapLabel: '',
      });
    },
    /** Answers the question that comes up when a price turns out to need a choice. */
    answerPickupQuestion(pickupChoice: PickupMode) {
      set({ pickupChoice, pickupQuestionIsOpen: false, step: 2 });
      say('Revisa el nuevo precio de recogida antes de continuar.');
    },
    closePickupQuestion: () => set({ pickupQuestionIsOpen: false }),
    /** Without a ride yet the search only leaves the screen. */
    async cancelSearch(searchAgain = false): Promise<SearchAgain | null> {
      if (shownRide()) return live.actions.cancelSearch(searchAgain);
      request.leaveSearch();
      return null;
    },
  };

  return {
    store,
    live,
    actions,
    /** What other screens hand over in the address. */
    hear(params: PlannerParams) {
      // Before it is handed anything: that is for the new plan.
      comeBack();
      if (!isInFront) goAway();
      handovers.hear(params);
    },
    /** What the screen knows from elsewhere. */
    know: (facts: Partial<Facts>) => set(facts),
    /** The screen is in front; returns what ends that. */
    focus(): () => void {
      const leave = live.look();
      isInFront = true;
      comeBack();
      void origin.locateOrigin();
      const stopWatching = appState.subscribe((activity) => {
        if (activity !== 'active') {
          goAway();
          return;
        }
        comeBack();
        // No clock runs while the phone sleeps.
        set({ nowMs: serviceNow() });
        // The passenger may have gone elsewhere. A price that still holds counts for where it was asked.
        if (!isQuoteValid(get())) void origin.lookAgain();
      });
      return () => {
        isInFront = false;
        goAway();
        stopWatching();
        origin.stopLocating();
        leave();
      };
    },
    start(): () => void {
      const clock = setInterval(() => set({ nowMs: serviceNow() }), CLOCK_MS);
      const stops = [
        () => clearInterval(clock),
        live.start(),
        quotes.followWishes(),
        followTyping(work),
        handovers.followHandovers(),
        followDoubt(work),
        followLineMessages(
          store,
          ({ message }) => message,
          () => set({ message: '' }),
        ),
        destinations.followWay(),
        followRides(),
      ];
      return () => stops.forEach((stop) => stop());
    },
  };
}

type Facts = Pick<
  PlanState,
  'demo' | 'savedPlaces' | 'recent' | 'balanceUsd' | 'hasFreeRide' | 'exchangeRate' | 'userId'
>;

export type Planner = ReturnType<typeof createPlanner>;
