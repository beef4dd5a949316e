import { followConnectionMessages } from '@/core/api/connection';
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
import type { PlannerDoors, PlanTools } from './planTools';
import { isQuickDock, isQuoteValid } from './quoteFigures';
import { createQuotes } from './quotes';
import { createRequest } from './request';
import { createPlanStore, type PlanState, type Step } from './state';
import { nextStep } from './steps';
import { followTyping } from './suggestions';
import { createTerms } from './terms';

const CLOCK_MS = 1000;

interface Options {
  userId: string;
  isDirect?: boolean;
  live: LiveRide;
  doors: () => PlannerDoors;
}

/**
 * Plans a passenger's trip: from where, to where, how, and for how much. Each screen that plans has
 * its own planner, but they all share the ride that comes from it.
 */
export function createPlanner({ userId, isDirect = false, live, doors }: Options) {
  const store = createPlanStore(isDirect, userId);
  const { getState: get, setState: set } = store;
  const tools: PlanTools = {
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
  const terms = createTerms(tools);
  const quotes = createQuotes(tools, terms);
  const origin = createOrigin(tools);
  const destinations = createDestinations(tools, quotes, terms);
  const request = createRequest(tools, quotes, terms);
  const handovers = createHandovers(tools, {
    quotes,
    origin,
    destinations,
    isBusy: request.isBusy,
    beginAgain,
  });
  const { say } = tools;
  const shownRide = () => live.store.getState().ride;
  let isInFront = false;
  /** When the passenger last looked at this screen, and how the last ride had ended by then. */
  let left: { at: number; end: RideEnd | null } | null = null;
  const { forgetPlan, followRides } = createAfterRide(tools, {
    quotes,
    origin,
    destinations,
    handovers,
    isInFront: () => isInFront,
  });

  /** Starts an empty plan for another trip, but keeps the message about the last ride. */
  function beginAgain() {
    if (!get().demo) quotes.forgetDemo();
    forgetPlan({ keepsNews: true });
  }

  const goAway = () => {
    left ??= { at: Date.now(), end: live.store.getState().end };
  };
  /**
   * The tab stays open for days. Forget an old plan, so that a passenger who returns the next
   * morning doesn't request a ride with yesterday's pickup and seats, or see yesterday's message.
   * If a ride has ended meanwhile, the message about it stays. The screen for a chosen vehicle would
   * be empty without its plan, so it closes instead.
   */
  function comeBack() {
    const isOld = left !== null && ageOf(left.at) > LONG_AWAY_MS;
    const keepsNews = live.store.getState().end !== left?.end;
    left = null;
    const { quickUnitId, demoUnitId } = get().params;
    if (!isOld || request.isBusy() || shownRide()) return;
    if (isDirect) {
      if (!keepsNews) doors().toHome();
    } else if (quickUnitId === '' && demoUnitId === '') forgetPlan({ keepsNews });
  }

  /**
   * Removes the reason why the passenger couldn't go on. They may be leaving to pay for their last
   * trips or to recharge their balance, and it would be wrong when they come back.
   */
  function forgetRefusal() {
    const { message } = get();
    // Not with `say`, which would also remove a message about the last ride.
    if (request.isRefusalShown() || message === nextStep(get()).message) set({ message: '' });
  }

  function choose(change: Partial<PlanState>) {
    say('');
    set(change);
  }

  function resetPlanner(goesHome: boolean) {
    if (isLiveRideRequest(shownRide())) return;
    if (isDirect) {
      // On a bad connection, the request may hang for a long time. The passenger can still go back
      // and choose another vehicle.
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

  /** Closes a finished trip, once the passenger has read how it ended. */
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
      // If the step has changed, the new one requests its price automatically.
      if (get().step === step) void quotes.requote();
    },
    locateOrigin: origin.locateOrigin,
    requestRide: request.requestRide,
    retryQuote() {
      say('');
      return quotes.retry();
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
      // A passenger who went back while the price was being checked has to press the button again.
      request.forgetPress();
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
    /**
     * Answers how the passenger wants to be picked up. The question appears if the price turns out
     * to depend on it.
     */
    answerPickupQuestion(pickupChoice: PickupMode) {
      set({ pickupChoice, pickupQuestionIsOpen: false, step: 2 });
      say('Revisa el nuevo precio de recogida antes de continuar.');
    },
    closePickupQuestion: () => set({ pickupQuestionIsOpen: false }),
    /** Cancels the ride or, if there is none yet, gives up the search for one. */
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
    /** Takes the parameters that other screens pass in the address. */
    hear(params: PlannerParams) {
      // Forget an old plan first, since these parameters are for the new one. The screen for a
      // chosen vehicle stays open for them: a notification may ask it to show a ride.
      if (isDirect) left = null;
      else comeBack();
      if (!isInFront) goAway();
      handovers.hear(params);
    },
    /** Takes data that the screen gets from elsewhere, such as the balance. */
    know: (facts: Partial<Facts>) => set(facts),
    /**
     * Call this when the screen comes to the front, and the function that it returns when the
     * screen is covered or left.
     */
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
        // Timers don't run while the phone sleeps, so this time may be old.
        set({ nowMs: serviceNow() });
        // The passenger may have moved. While the price is still valid, keep the pickup that it was
        // requested for.
        if (!isQuoteValid(get())) void origin.lookAgain();
      });
      return () => {
        isInFront = false;
        forgetRefusal();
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
        followTyping(tools),
        handovers.followHandovers(),
        followDoubt(tools),
        followConnectionMessages(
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
