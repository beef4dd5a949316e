import { subscribeWithSelector } from 'zustand/middleware';
import { createStore } from 'zustand/vanilla';

import { api } from '@/core/api/client';
import { followConnectionMessages } from '@/core/api/connection';
import type { ApiError } from '@/core/api/errors';
import { read } from '@/core/api/read';
import { serviceNow } from '@/core/api/serviceTime';
import { tell } from '@/core/api/tell';
import { passengerKeys } from '@/core/data/keys';
import { passengerQueries } from '@/core/data/queryClient';
import { withTerms } from '@/core/session/terms';
import { lastRidePaymentKey } from '@/core/storage/keys';
import { getStoredItem } from '@/core/storage/secureItems';
import { ageOf } from '@/core/tools/ageOf';
import { displayedNumber } from '@/core/tools/rows';
import { messageOf } from '@/core/tools/useAction';
import { appState } from '@/device/app-state';
import { reachability } from '@/device/reachability';
import { type AutomaticSearchState, noCompatibleUnit } from '@/domain/automaticSearch';
import { type Coordinates, metersBetween } from '@/domain/coordinates';
import type { NextInterest, QuoteQuestion, RideRequest } from '@/domain/rides';
import type { DemoSessionAnswer } from '@/passenger/demo/useDemoSession';
import { type FoundLocation, getRideLocationResult } from '@/passenger/maps/deviceLocation';
import { isExactNow } from '@/passenger/maps/isExactNow';

import { readActiveRide } from '../activeRide';
import { shareActive } from '../live/adoption';
import { rememberedRidePayment } from '../payment/paymentMethods';
import { LONG_AWAY_MS } from '../plan/afterRide';
import { NOTHING_HANDED } from '../plan/params';
import type { Quote } from '../plan/quote';
import { fareOf, isKeltosTreat, paymentIssueOf } from '../plan/quoteFigures';
import { requestRide } from '../requestRide';
import { chooseDemoUnit, demoRequestParams } from './demoUnit';
import { handSearchToHome } from './handSearchToHome';
import {
  type AutomaticParams,
  type AutomaticWishes,
  lacksPayment,
  needsPlanner,
  withChoice,
} from './rules';

const CHECK_MS = 12_000;
const QUOTE_MS = 60_000;
const CREATE_MS = 20_000;
const CLOCK_MS = 1000;
const FARTHEST_MOVE_METERS = 60;
const NO_UNIT_STATUSES = [400, 404, 409, 422];
const UNCERTAIN =
  'No se confirmó la respuesta. Consulta o reintenta con la misma cotización para evitar duplicados.';

export interface SearchState {
  wishes: AutomaticWishes;
  paymentIsChosen: boolean;
  balanceUsd: number | null;
  /** Whether Kelto pays the next ride, if the passenger chooses to pay by balance. */
  hasFreeRide: boolean;
  rate: number | null;
  /** The service's quote, and where the passenger was when it was made. */
  offer: { quote: Quote; position: Coordinates } | null;
  busy: boolean;
  /** Whether the answer to a request was lost, so that nobody knows yet if it became a ride. */
  isUncertain: boolean;
  message: string;
  nowMs: number;
}

/** The ways to leave the screen. */
export interface SearchDoors {
  toRide(): void;
  toHome(): void;
  toDemoUnit(params: ReturnType<typeof demoRequestParams>): void;
  toPlanner(params: ReturnType<typeof plannerParams>): void;
}

const isOver = ({ quote }: NonNullable<SearchState['offer']>, nowMs: number) =>
  !(Date.parse(quote.quote?.expiresAt ?? '') > nowMs);

export const liveQuote = ({ offer, nowMs }: Pick<SearchState, 'offer' | 'nowMs'>) =>
  offer && !isOver(offer, nowMs) ? offer.quote : null;

export const hasExpired = ({ offer, nowMs }: Pick<SearchState, 'offer' | 'nowMs'>) =>
  offer !== null && isOver(offer, nowMs);

export const searchPaymentIssue = ({ offer, wishes, ...purse }: SearchState) =>
  paymentIssueOf(fareOf(offer?.quote ?? null), wishes.payment, purse);

export type AutomaticSearch = ReturnType<typeof createAutomaticSearch>;

/** Finds the next suitable vehicle in a direction, whichever it is, and requests the ride. */
export function createAutomaticSearch(params: AutomaticParams, userId: string, doors: SearchDoors) {
  const { directionId, seats, comfort, payment } = params;
  const wishes = { directionId, seats, comfort, payment };
  const store = createStore<SearchState>()(
    subscribeWithSelector((): SearchState => ({
      wishes: { ...wishes, rideType: 'SHARED', pickup: 'WALK_TO_PICKUP' },
      paymentIsChosen: params.paymentIsChosen,
      balanceUsd: null,
      hasFreeRide: false,
      rate: null,
      offer: null,
      busy: false,
      isUncertain: false,
      message: '',
      nowMs: serviceNow(),
    })),
  );
  const { getState: get, setState: set } = store;
  const say = (message: string) => set({ message });
  let isOpen = true;
  /** Set before the first `await`, so that two actions never overlap. */
  let isActing = false;
  /** Whether the balance couldn't be read the last time. */
  let lacksBalance = false;

  /** When the passenger left this screen or the app. Null while they are looking at the screen. */
  let leftAt: number | null = null;

  const goAway = () => {
    leftAt ??= Date.now();
  };
  /**
   * The screen stays open for days. In the evening, the passenger doesn't want the morning's
   * trayecto and direction, so go home. A request that is being sent or has no answer yet keeps the
   * screen, because it may become a ride.
   */
  function comeBack() {
    const isOld = leftAt !== null && ageOf(leftAt) > LONG_AWAY_MS;
    leftAt = null;
    const { offer, isUncertain } = get();
    // Without an offer, this is only a search, which the phone may have interrupted for hours.
    const isRequesting = isActing && offer !== null;
    if (isOld && !isRequesting && !isUncertain) doors.toHome();
  }

  async function act(action: () => Promise<void>): Promise<void> {
    if (isActing) return;
    isActing = true;
    set({ busy: true, message: '' });
    try {
      await action();
    } finally {
      isActing = false;
      set({ busy: false });
    }
  }

  /**
   * Continues with a ride that already exists. It replaces this search, and the one that the home
   * shows.
   */
  function resume(ride: RideRequest): void {
    const searchKey = [...passengerKeys.automaticSearch, userId];
    const interestKey = [...passengerKeys.nextInterest, userId];
    const search = passengerQueries.getQueryData<AutomaticSearchState | null>(searchKey);
    const interest = passengerQueries.getQueryData<NextInterest | null>(interestKey);
    passengerQueries.setQueryData(searchKey, null);
    const isOurs =
      search?.demoRunId === '' &&
      interest?.routeId === search.routeId &&
      interest.targetZoneId === search.targetZoneId;
    if (isOurs) {
      api('/client/kelto/next-interest', { method: 'DELETE', timeout: CHECK_MS }, false).then(
        () => passengerQueries.setQueryData(interestKey, null),
        () => undefined,
      );
    }
    // Once the screen has closed, somebody else may have signed in.
    if (isOpen) shareActive(ride);
    void passengerQueries.invalidateQueries({ queryKey: passengerKeys.activeRide });
    if (isOpen) doors.toRide();
  }

  async function resumeActive(): Promise<boolean> {
    const active = await readActiveRide();
    if (active) resume(active);
    return active !== null;
  }

  async function standExactly(otherwise: string): Promise<FoundLocation> {
    const found = await getRideLocationResult();
    // A remembered position has been checked already, and may be older while the phone is pocketed.
    const isGood = found.status === 'ready' && (found.cached || isExactNow(found));
    if (!isGood) throw new Error(otherwise);
    return found;
  }

  async function waitAtHome({ coords }: FoundLocation) {
    if (!isOpen || !userId) return;
    const { directionId, payment, rideType: _shared, pickup: _onFoot, ...others } = get().wishes;
    await handSearchToHome(
      {
        ...others,
        routeId: params.routeId,
        routeName: params.routeName,
        directions: JSON.stringify(params.directions),
        targetZoneId: directionId,
        payment: payment ?? '',
        demoRunId: params.demoRunId,
        excludeUnitId: params.excludeUnitId,
      },
      { userId, position: coords },
    );
    if (isOpen) doors.toHome();
  }

  const search = () =>
    act(async () => {
      set({ offer: null });
      // Read the balance again: the first read may have failed, or a recharge may have arrived
      // since.
      void readFacts();
      try {
        if (await resumeActive()) return;
        const found = await standExactly(
          'No pudimos confirmar tu ubicación. Activa el GPS y vuelve a intentar.',
        );
        if (!isOpen) return;
        if (params.demoRunId) await searchDemo(found);
        else await askForOffer(found);
      } catch (failure) {
        say(messageOf(failure, 'No pudimos buscar un KELTO.'));
      }
    });

  async function searchDemo(found: FoundLocation) {
    const answer = await read<DemoSessionAnswer | null>('/client/kelto/demo-session?publicDemo=1', {
      retry: false,
    });
    const own = { userId, params, wishes: get().wishes, position: found.coords };
    const unit = chooseDemoUnit(answer, own);
    if (!unit) await waitAtHome(found);
    else if (isOpen) doors.toDemoUnit(demoRequestParams(unit, own, found.label));
  }

  async function askForOffer(found: FoundLocation) {
    const { wishes } = get();
    const { latitude: originLat, longitude: originLng } = found.coords;
    const question: QuoteQuestion = {
      city: 'Maturín',
      automaticRouteId: params.routeId,
      automaticTargetZoneId: wishes.directionId,
      ...(params.excludeUnitId && { automaticExcludeUnitId: params.excludeUnitId }),
      originLat,
      originLng,
      originLabel: found.label,
      partySize: wishes.seats,
      comfortPreference: wishes.comfort,
      exclusiveRide: false,
      pickupMode: 'WALK_TO_PICKUP',
      arrivalMode: 'CORRIDOR',
      flexibleDropoff: true,
    };
    const quote = await withTerms('PASSENGER_TERMS', () =>
      tell<Quote | null>('/client/ride-requests/preview', question, {
        once: true,
        timeout: QUOTE_MS,
      }),
    ).catch((failure: ApiError) => {
      // Some refusals only say that no vehicle fits yet.
      const isWait =
        NO_UNIT_STATUSES.includes(failure?.status) && noCompatibleUnit(failure.payload);
      if (!isWait) throw failure;
      return failure.payload as Quote;
    });
    if (noCompatibleUnit(quote)) {
      await waitAtHome(found);
      return;
    }
    const isUsable =
      quote?.available === true &&
      quote.quoteId &&
      quote.automaticSelection &&
      quote.quote?.expiresAt;
    if (!quote || !isUsable) {
      throw new Error(quote?.message || 'No encontramos una unidad compatible.');
    }
    set({ offer: { quote, position: found.coords }, nowMs: serviceNow() });
  }

  const confirm = () =>
    act(async () => {
      const { offer, wishes, isUncertain } = get();
      const { quoteId } = offer?.quote ?? {};
      const { payment: paymentMethod } = wishes;
      const isFree = isKeltosTreat(paymentMethod, get());
      if (!offer || !quoteId || !paymentMethod) return;
      const tellUnsent = (failure: unknown) =>
        say(isUncertain ? UNCERTAIN : messageOf(failure, 'No pudimos solicitar el viaje.'));
      try {
        if (await resumeActive()) return;
        if (!isUncertain && !(await isStillHere(offer))) return;
      } catch (failure) {
        tellUnsent(failure);
        return;
      }
      if (!isOpen) return;
      try {
        const requested = await withTerms('PASSENGER_TERMS', () =>
          requestRide(
            { quoteId, paymentMethod, userId, isFree },
            { once: true, timeout: CREATE_MS },
          ),
        );
        if (requested) resume(requested.ride);
        else set({ isUncertain: true, message: UNCERTAIN });
      } catch (failure) {
        set({ isUncertain: false, offer: null });
        say(messageOf(failure, 'La unidad cambió. Vuelve a buscar.'));
        if (paymentMethod === 'KELTO_BALANCE') void readFacts();
      }
    });

  async function isStillHere({ position, quote }: NonNullable<SearchState['offer']>) {
    const found = await standExactly('No pudimos verificar tu ubicación.');
    const hasMoved = metersBetween(found.coords, position) > FARTHEST_MOVE_METERS;
    if (!hasMoved && !isOver({ quote, position }, serviceNow())) return true;
    set({ offer: null });
    say('Cambió tu ubicación o venció la cotización. Vuelve a buscar.');
    return false;
  }

  const checkState = () =>
    act(async () => {
      try {
        if (await resumeActive()) return;
        set({ isUncertain: false, offer: null });
        say(
          'No hay viaje activo. Puedes volver a buscar. La API impide solicitudes activas duplicadas.',
        );
      } catch {
        say('No se pudo comprobar tu viaje. Reintenta cuando tengas conexión.');
      }
    });

  async function readFacts() {
    const quietly = <Answer>(answer: Promise<Answer>) => answer.catch(() => null);
    const kept = quietly(getStoredItem(lastRidePaymentKey(userId))).then((value) => {
      const { paymentIsChosen, wishes } = get();
      const remembered = rememberedRidePayment(value);
      if (remembered && !paymentIsChosen) set({ wishes: { ...wishes, payment: remembered } });
    });
    type Wallet = {
      wallet?: Partial<Record<'balanceUsd' | 'freeRides' | 'exchangeRate', unknown>>;
    };
    const wallet = quietly(read<Wallet | null>('/client/access-wallet', { retry: false })).then(
      (answer) => {
        lacksBalance = !answer;
        if (!answer) return;
        const own = displayedNumber(answer.wallet?.exchangeRate) ?? 0;
        set({
          balanceUsd: displayedNumber(answer.wallet?.balanceUsd),
          hasFreeRide: (displayedNumber(answer.wallet?.freeRides) ?? 0) > 0,
          ...(own > 0 && get().rate === null && { rate: own }),
        });
      },
    );
    type Rate = { exchangeRate?: { rate?: unknown } };
    const rate = quietly(read<Rate | null>('/client/exchange-rate', { retry: false })).then(
      (answer) => {
        const today = displayedNumber(answer?.exchangeRate?.rate) ?? 0;
        if (today > 0) set({ rate: today });
      },
    );
    await Promise.all([kept, wallet, rate]);
  }

  return {
    store,
    choose(change: Partial<AutomaticWishes>) {
      const { wishes, isUncertain, paymentIsChosen } = get();
      if (isActing || isUncertain) return;
      set({
        wishes: withChoice(wishes, change),
        offer: null,
        message: '',
        paymentIsChosen: paymentIsChosen || 'payment' in change,
      });
    },
    /** What the main button does. */
    async next(): Promise<void> {
      const state = get();
      const { wishes, isUncertain } = state;
      if (isActing) return;
      if (lacksPayment(params, wishes)) {
        say('Selecciona el método de pago para continuar.');
      } else if (needsPlanner(wishes) && !isUncertain) {
        doors.toPlanner(plannerParams(wishes, params.demoRunId));
      } else if (isUncertain) await confirm();
      else if (liveQuote(state)) {
        const issue = searchPaymentIssue(state);
        if (issue) {
          say(issue);
          void readFacts().then(() => {
            if (get().message === issue && !searchPaymentIssue(get())) say('');
          });
        } else await confirm();
      } else await search();
    },
    checkState,
    resume,
    /**
     * Call this when the screen comes to the front, and the function that it returns when the
     * screen is covered or left.
     */
    focus(): () => void {
      comeBack();
      const stopWatching = appState.subscribe((activity) =>
        activity === 'active' ? comeBack() : goAway(),
      );
      return () => {
        goAway();
        stopWatching();
      };
    },
    start(): () => void {
      isOpen = true;
      const clock = setInterval(() => set({ nowMs: serviceNow() }), CLOCK_MS);
      void readFacts();
      const stops = [
        followConnectionMessages(
          store,
          ({ message }) => message,
          () => say(''),
        ),
        reachability.subscribe((isReachable) => {
          if (isReachable && lacksBalance) void readFacts();
        }),
      ];
      return () => {
        isOpen = false;
        stops.forEach((stop) => stop());
        clearInterval(clock);
      };
    },
  };
}

/** Leaves out the trayecto and the direction, since the planner starts with a destination. */
const plannerParams = (wishes: AutomaticWishes, demoRunId: string) => ({
  ...NOTHING_HANDED,
  customPickupNonce: String(Date.now()),
  customPickupComfort: wishes.comfort,
  customPickupPayment: wishes.payment ?? '',
  customPickupRideMode: wishes.rideType,
  customPickupSeats: String(wishes.seats),
  customPickupMode: wishes.pickup,
  demoRunId,
});
