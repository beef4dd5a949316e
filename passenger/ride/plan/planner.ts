import { followLineMessages } from '@/core/api/line';
import { serviceNow } from '@/core/api/serviceTime';
import { ageOf } from '@/core/tools/ageOf';
import { follow } from '@/core/tools/follow';
import { appState } from '@/device/app-state';
import { metersBetween } from '@/domain/coordinates';
import type { LegalConsent } from '@/domain/legal';
import type { RideRequest, PickupMode } from '@/domain/rides';

import type { SearchAgain } from '../live/actions';
import { originOf } from '../live/figures';
import type { LiveRide } from '../live/liveRide';
import type { RideEnd } from '../live/state';
import { finiteLatLng, shortAddress } from '../places';
import { meetingPointOf } from '../rideFacts';
import { isCompletedRide, isLiveRideRequest } from '../stage';
import { createDestinations } from './destinations';
import { followDoubt } from './doubt';
import { createHandovers } from './handovers';
import { createOrigin } from './origin';
import { NOTHING_HANDED, type PlannerParams } from './params';
import { isQuickDock, isQuoteValid } from './quoteFigures';
import { createQuotes } from './quotes';
import { createRequest } from './request';
import { createPlanStore, NO_CHOICES, NO_DESTINATION, type PlanState, type Step } from './state';
import { nextStep } from './steps';
import { followTyping } from './suggestions';
import { createTerms } from './terms';
import type { PlannerDoors, PlanWork } from './work';

const CLOCK_MS = 1000;
/** By then the passenger has made the trip that they had planned, in one way or another. */
const LONG_AWAY_MS = 2 * 3_600_000;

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
  /** When the plan began to follow its ride. */
  let followedAt = 0;
  /** Whether the ride that the plan follows came of it; null while it follows none. */
  let isOwnRide: boolean | null = null;
  /** The search for that ride had been given up: the passenger may have planned another trip since, which stays. */
  let isGivenUp = false;

  /** Nothing of this plan goes into the next one. */
  function forgetPlan() {
    handovers.forget();
    destinations.clearDestination();
    set({ ...NO_CHOICES, originIsPinned: false, meetingMapIsOpen: false, termsAreAsked: false });
    // The place that was chosen on the map would go on being shown as the start.
    if (isInFront) void origin.locateOrigin();
  }

  /** The passenger wants to go somewhere else than they had planned. */
  function beginAnew() {
    const { message } = live.store.getState();
    if (!get().demo) quotes.forgetDemo();
    forgetPlan();
    live.actions.say(message);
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
    const { end, message } = live.store.getState();
    const isNews = end !== left?.end;
    left = null;
    const { quickUnitId, demoUnitId } = get().params;
    const isAimed = isDirect || quickUnitId !== '' || demoUnitId !== '';
    if (!isOld || isAimed || request.isBusy() || shownRide()) return;
    forgetPlan();
    if (isNews) live.actions.say(message);
  }

  /** The plan follows the ride that came of it, so that the next one can begin from there. */
  function takeOver(ride: RideRequest | null) {
    if (!ride) {
      // The passenger has closed a finished trip, on whichever screen.
      if (isOwnRide === null || live.store.getState().end) return;
      isOwnRide = null;
      forgetPlan();
      return;
    }
    // It may be an earlier trip that is only to be rated: the next plan stays for afterwards.
    if (isCompletedRide(ride)) return;
    const point = finiteLatLng(ride.destinationLat, ride.destinationLng);
    const label = shortAddress(ride.destinationLabel, 'Tu destino');
    const mode = ride.pickupMode || ride.pickupExperience?.mode || pickupModeByPlace(ride);
    const { destination: known, quote, params, originIsPinned, origin: planned } = get();
    followedAt = Date.now();
    isOwnRide = ride.quoteId !== undefined && ride.quoteId === quote?.quoteId;
    isGivenUp = ride.quoteId === live.store.getState().givenUpQuoteId;
    if (isGivenUp) return;
    const start = originOf(ride);
    // Whoever asks for this ride again isn't fetched at a pickup that was chosen for another trip.
    const losesPickup =
      originIsPinned && !(start && metersBetween(start, planned) <= ON_THE_SPOT_METERS);
    const isSame =
      known && point && known.latitude === point.latitude && known.longitude === point.longitude;
    set({
      pickupQuestionIsOpen: false,
      termsAreAsked: false,
      // The map of a ride that is still searched shows the line and the driver of the plan's price.
      ...(!isOwnRide && { quote: null, quotedKey: '' }),
      ...(losesPickup && { originIsPinned: false }),
      // Who gets off on the way has no destination, and least of all that of an earlier plan.
      ...(!point && !params.quickFlexible && { ...NO_DESTINATION, query: '' }),
      ...(point && !isSame && { destination: { ...point, label, address: label }, route: null }),
      ...(point && { query: label }),
      ...wishesOf(ride),
      ...((mode === 'WALK_TO_PICKUP' || mode === 'AUTO_DETOUR') && { pickupChoice: mode }),
      ...(ride.paymentMethod && { paymentMethod: ride.paymentMethod }),
      ...(ride.paymentExchangeRate > 0 && { exchangeRate: ride.paymentExchangeRate }),
    });
    // Otherwise that pickup would go on being shown as the start, and the next price be asked from there.
    if (losesPickup && isInFront) void origin.locateOrigin();
  }

  /** The ride ended without a trip: the passenger can ask again, with the same wishes. */
  function resume(end: RideEnd | null) {
    if (!end) return;
    const isOwn = isOwnRide === true;
    isOwnRide = null;
    const { message } = live.store.getState();
    if (handovers.takeLate()) {
      live.actions.say(message);
      return;
    }
    const { destination, route, params, stage, isRequesting } = get();
    // Whoever has asked again, and got the same ride, would go on waiting for a search that is over.
    if (isGivenUp && (isRequesting || stage !== 'SEARCHING')) return;
    // The screen for one vehicle would be empty without its request.
    const isOld = !isDirect && ageOf(followedAt) > LONG_AWAY_MS;
    // Another screen asked for it, or it was long ago, or there is no trip that could be asked for again.
    if (!destination || isOld || !(isInFront || isOwn)) {
      forgetPlan();
      live.actions.say(message);
      return;
    }
    quotes.drop();
    set({
      // The last message was about the ride that is over, and would hide why that one ended.
      message: '',
      // Another transfer would be money sent for nothing.
      ...(end.isRefunded && { paymentMethod: 'KELTO_BALANCE', paymentIsChosen: true }),
    });
    if (destination && (route || params.quickFlexible)) {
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

  function choose(change: Partial<PlanState>) {
    say('');
    set(change);
  }

  function resetPlanner(goesHome: boolean) {
    if (isLiveRideRequest(shownRide()) || request.isBusy()) return;
    if (isDirect) {
      doors().back();
      return;
    }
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
      // A ride that was over before has nothing to do with this plan.
      const formerEnd = live.store.getState().end;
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
        follow(
          live.store,
          ({ ride }) => [
            ride?.id,
            // The passenger may have agreed with the driver on another destination.
            ride?.destinationLat,
            ride?.destinationLng,
          ],
          () => takeOver(shownRide()),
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
            if (end !== formerEnd) resume(end);
          },
        ),
      ];
      return () => stops.forEach((stop) => stop());
    },
  };
}

type Wishes = Omit<Pick<PlanState, keyof typeof NO_CHOICES>, 'paymentMethod' | 'paymentIsChosen'>;

/** All that was chosen for the ride: whoever asks again asks for the same. */
const wishesOf = (ride: RideRequest): Wishes => ({
  arrivalMode: ride.arrivalMode === 'DIRECT_DESTINATION' ? 'DIRECT' : 'CORRIDOR',
  rideType: ride.exclusiveRide ? 'PRIVATE' : 'SHARED',
  comfort: ride.comfortPreference || 'ANY',
  partySize: Math.min(4, Math.max(1, ride.riderCount || ride.partySize || 1)),
});

const ON_THE_SPOT_METERS = 25;

/** For a record without a mode: a passenger who is met where they stand is fetched there. */
function pickupModeByPlace(ride: RideRequest): PickupMode | undefined {
  const [origin, meeting] = [originOf(ride), meetingPointOf(ride)];
  if (!origin || !meeting) return undefined;
  return metersBetween(origin, meeting) > ON_THE_SPOT_METERS ? 'WALK_TO_PICKUP' : 'AUTO_DETOUR';
}

type Facts = Pick<
  PlanState,
  'demo' | 'savedPlaces' | 'recent' | 'balanceUsd' | 'hasFreeRide' | 'exchangeRate' | 'userId'
>;

export type Planner = ReturnType<typeof createPlanner>;
