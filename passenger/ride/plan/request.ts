import { isRefusal } from '@/core/api/ambiguousFailure';
import { messageOf } from '@/core/tools/useAction';
import { pointOf } from '@/domain/coordinates';
import type { PickupMode } from '@/domain/rides';

import { readActiveRide } from '../activeRide';
import { rememberedRidePayment } from '../payment/paymentMethods';
import { OVER, requestRide } from '../requestRide';
import { isLiveRideRequest } from '../stage';
import { confirmAgreed, LookAgain, PRICE_OVER } from './agreement';
import { cancelGivenUp, STILL_UNCONFIRMED, UNCONFIRMED } from './doubt';
import { whereThePhoneIs } from './phonePlace';
import type { PlanTools } from './planTools';
import type { Quote } from './quote';
import {
  currentKey,
  demoRunIdOf,
  fareFigures,
  isPickupFromMap,
  isExclusive,
  isKeltosTreat,
  isQuickDock,
  isQuoteValid,
  isServerDemo,
  needsPickupChoice,
  pickupModeOf,
  quickMatches,
  quoteKeyOf,
  quoteRequest,
} from './quoteFigures';
import { askForQuote, isDemoQuote, isTooFar, type Quotes } from './quotes';
import type { PlanState, Step } from './state';
import type { Terms } from './terms';

const CREATE_MS = 18_000;
const RECOVERED = 'Recuperamos tu solicitud anterior; no creamos otra.';
const RECORDED = 'Tu solicitud se registró. Recuperamos la confirmación desde Kelto.';
const OTHER_IS_ACTIVE = 'Ya tienes una solicitud activa. Revisa su estado antes de crear otra.';

/**
 * Turns a confirmed price into a ride. A passenger who wants one ride must never get two, whatever
 * gets lost on the way. So if a request wasn't answered, look for its ride before sending another
 * one.
 *
 * | State       | Begins in     | Which sets      | What comes next                      |
 * | ----------- | ------------- | --------------- | ------------------------------------ |
 * | checking    | `confirmRide` | `attempt`       | preparing, or the end                |
 * | preparing   | `submit`      | `isRequesting`  | sent, or the end                     |
 * | sent        | `create`      | `isSent`        | a ride, the end, or unconfirmed      |
 * | given up    | `leaveSearch` | `isGivenUp`     | the same, but its ride is cancelled  |
 * | unconfirmed | `send`        | `isUnconfirmed` | a ride, or the end if there was none |
 *
 * Before a request is sent, it also ends if the passenger gives up or changes what they have
 * confirmed. While it is unconfirmed, `followDoubt` keeps looking for its ride, and the next press
 * looks for it first.
 */
export function createRequest(tools: PlanTools, quotes: Quotes, terms: Terms) {
  const { get, set, say, live } = tools;
  let attempt: Attempt | null = null;
  /** What the service answered when it refused the last request. */
  let refusal = '';

  /** Whether the passenger still wants what they have confirmed. */
  const isWanted = (own: Attempt) => attempt === own && own.wish === wishOf(get());
  /**
   * Whether a request is on its way, so that pressing the button again does nothing. Until it has
   * been sent, one with other wishes can replace it.
   */
  const isUnderWay = () => attempt !== null && (attempt.isSent || isWanted(attempt));

  const paymentStep = (): Step => (isQuickDock(get()) ? 2 : 3);

  function isStoppedByDemo(): boolean {
    const { params, demo } = get();
    const stop = (text: string) => {
      say(text);
      return true;
    };
    if (isServerDemo(get()) || demo) {
      if (!demo || demo.runId !== demoRunIdOf(get())) {
        return stop('La unidad dejó de estar disponible. Vuelve a seleccionar el viaje.');
      }
      return params.demoUnitId
        ? stop('Vuelve a elegir el vehículo en Inicio para utilizar el nuevo flujo de solicitud.')
        : false;
    }
    return params.demoUnitId || quotes.hadIndividualDemo()
      ? stop('Esta selección de prueba ya no está disponible.')
      : false;
  }

  const isWithoutVehicle = ({ isDirect, params }: PlanState) =>
    isDirect && !params.quickUnitId && !params.demoUnitId;
  const hasWay = ({ destination, route, params }: PlanState) =>
    destination !== null && (route !== null || params.quickFlexible);

  /** What the last button of the planner does. */
  async function confirmRide(): Promise<void> {
    // What the passenger has agreed to. Later quotes are compared with it.
    const agreed = get();
    if (isWithoutVehicle(agreed)) {
      say('Vuelve al mapa y elige un vehículo.');
      return;
    }
    if (!hasWay(agreed) || isUnderWay()) return;
    if (!isQuoteValid(agreed)) {
      set({ step: 2 });
      say(PRICE_OVER);
      await quotes.retry();
      // The message of a refused price may have taken the place of this one.
      if (get().step === 2 && !get().message) say(PRICE_OVER);
      return;
    }
    const own: Attempt = { wish: wishOf(agreed), isSent: false };
    attempt = own;
    say('');
    try {
      await check(own, agreed);
    } finally {
      if (attempt === own) {
        attempt = null;
        set({ isRequesting: false });
      }
    }
  }

  async function check(own: Attempt, agreed: PlanState): Promise<void> {
    const pickup = () => pickupModeOf(get()) ?? 'WALK_TO_PICKUP';
    if (isQuickDock(agreed)) {
      const issue = needsPickupChoice(agreed)
        ? 'Confirma cómo llegarás al punto de recogida.'
        : fareFigures(agreed).paymentIssue;
      if (issue) say(issue);
      else await submit(own, pickup(), agreed);
      return;
    }
    if (isStoppedByDemo() || !agreed.destination) return;
    // Keep showing the price that the passenger has agreed to. The next press asks for it again.
    const keepAgreed = () => agreed.quote && quotes.take(agreed.quote, currentKey(get()));
    let quote: Quote;
    try {
      quote = await quotes.quoteFromHere(agreed.destination);
    } catch (failure) {
      if (!isWanted(own)) return;
      keepAgreed();
      if (!(await terms.handleTermsRequired(failure))) {
        say(messageOf(failure, 'No pudimos validar el punto de recogida.'));
      }
      return;
    }
    if (!isWanted(own)) return;
    if (quote.available !== true) {
      if (isTooFar(quote)) keepAgreed();
      say(quote.message || 'Este viaje todavía no está disponible en Kelto.');
    } else if (!quote.pickupChoiceRequired || pickupModeOf(get())) {
      // If the connection fails before `confirmAgreed`, the passenger hasn't seen this quote yet.
      keepAgreed();
      await submit(own, pickup(), agreed);
    } else if (agreed.params.quickUnitId) {
      set({ step: 2 });
      say('Elige cómo quieres que te recoja el KELTO y revisa el precio.');
    } else set({ pickupQuestionIsOpen: true });
  }

  async function submit(own: Attempt, pickup: PickupMode, agreed: PlanState): Promise<void> {
    const state = get();
    if (state.params.quickUnitId && (!isQuoteValid(agreed) || needsPickupChoice(state))) {
      set({ step: 2 });
      say('Elige la recogida y revisa la cotización antes de solicitar el puesto.');
      return;
    }
    if (!rememberedRidePayment(state.paymentMethod)) {
      set({ step: paymentStep() });
      say('Elige una forma de pago.');
      return;
    }
    if (isStoppedByDemo()) return;

    say('');
    const chosen = pickupModeOf(state);
    set({
      isRequesting: true,
      givenUpQuoteId: null,
      stage: 'SEARCHING',
      pickupQuestionIsOpen: false,
      ...(isExclusive(state) && (!state.params.quickUnitId || chosen) && { pickupChoice: pickup }),
    });
    own.wish = wishOf(get());
    try {
      if (!(await recover())) {
        await create(own, isExclusive(state) ? pickup : 'WALK_TO_PICKUP', agreed);
      }
    } catch (failure) {
      const isSilent = !isWanted(own) && !get().isUnconfirmed;
      if (attempt === own && get().stage === 'SEARCHING') set({ stage: 'READY' });
      if (isSilent) return;
      if (failure instanceof LookAgain && failure.step) set({ step: failure.step });
      if (!(await terms.handleTermsRequired(failure))) {
        say(messageOf(failure, 'No pudimos iniciar la búsqueda Kelto.'));
        refusal = isRefusal(failure) ? get().message : '';
      }
    }
  }

  /**
   * Whether the passenger already has a ride. If so, it is shown, and no other one is requested.
   */
  async function recover(): Promise<boolean> {
    const { ride } = live.store.getState();
    if (ride && isLiveRideRequest(ride)) {
      say(OTHER_IS_ACTIVE);
      return true;
    }
    if (!get().isUnconfirmed) return false;
    const active = await readActiveRide().catch(() => {
      throw new Error(STILL_UNCONFIRMED);
    });
    set({ isUnconfirmed: false });
    if (!active) return false;
    live.adoptRide(active);
    say(RECOVERED);
    return true;
  }

  async function create(own: Attempt, pickup: PickupMode, agreed: PlanState): Promise<void> {
    const mustBeWanted = () => {
      if (!isWanted(own)) throw new Error('The passenger has changed their mind.');
    };
    mustBeWanted();
    const { destination, originLabel } = get();
    if (!destination) return;
    const found = await whereThePhoneIs(get());
    mustBeWanted();
    const state = { ...get(), ...found };
    const { origin } = state;
    const answer = await askForQuote(
      quoteRequest({ ...state, originLabel }, destination, origin, pickup),
      state,
    );
    mustBeWanted();
    const isMistaken = isServerDemo(state) && answer.available === true && !isDemoQuote(answer);
    if (isMistaken) throw new Error('No pudimos verificar la cotización.');
    const { quoteId } = answer;
    if (answer.available !== true || !quoteId || !quickMatches(state, answer)) {
      throw new Error(
        answer.message || 'No pudimos generar una cotización vigente para este viaje.',
      );
    }
    // Change the pickup only now that its price is known. If the request for it had failed, the
    // agreed price would still be valid.
    if (found) set(found);
    quotes.take(answer, quoteKeyOf(state, destination, origin, pickup));
    confirmAgreed(agreed, answer, get());
    own.isSent = true;
    await send(own, quoteId, agreed);
    // The passenger has given up while the request was on its way. Cancel only its ride, since they
    // may have requested another one meanwhile.
    if (own.isGivenUp) await cancelGivenUp(live, quoteId);
  }

  async function send(own: Attempt, quoteId: string, agreed: PlanState) {
    const { paymentMethod, userId, params, destination } = get();
    if (!paymentMethod) return;
    const isFree = isKeltosTreat(paymentMethod, agreed) && !isServerDemo(get());
    const wish = { quoteId, paymentMethod, userId, isFree };
    const requested = await requestRide(wish, { timeout: CREATE_MS });
    if (!requested) {
      // Live updates may have brought the ride meanwhile.
      if (isLiveRideRequest(live.store.getState().ride)) return;
      set({ isUnconfirmed: true, givenUpQuoteId: own.isGivenUp ? quoteId : null });
      throw new Error(UNCONFIRMED);
    }
    live.adoptRide(requested.ride);
    const { ride, over } = live.store.getState();
    // The search had ended before its answer arrived.
    if (!ride) throw new Error(over.get(requested.ride.id) || OVER);
    if (requested.isFound) {
      const isOurs = requested.ride.quoteId === quoteId;
      if (!own.isGivenUp) say(isOurs ? RECORDED : OTHER_IS_ACTIVE);
      return;
    }
    if (requested.ride.demo || params.quickFlexible || !destination) return;
    await tools
      .doors()
      .remember({ address: destination.address, ...pointOf(destination) })
      .catch(() => undefined);
  }

  /**
   * Forgets the last press, unless its request has already been sent. The price on the screen stays:
   * a late answer must not replace it just before the passenger presses again.
   */
  function forgetPress() {
    if (!attempt || attempt.isSent) return;
    attempt = null;
    quotes.drop();
    set({ isRequesting: false });
  }

  return {
    requestRide: confirmRide,
    forgetPress,
    /** Whether the message on the screen says why the service has refused the last request. */
    isRefusalShown: () => refusal !== '' && get().message === refusal,
    /**
     * Gives up the search. If the request hasn't been sent yet, it never will be. Otherwise, its
     * ride is cancelled as soon as it is known.
     */
    leaveSearch() {
      set({ stage: 'READY' });
      if (attempt?.isSent) {
        attempt.isGivenUp = true;
        live.store.setState({ givenUpQuoteId: get().quote?.quoteId ?? null });
      } else forgetPress();
    },
    isBusy: () => isUnderWay() || get().isUnconfirmed,
  };
}

/** One press of the button, with the wishes that it confirmed. */
interface Attempt {
  wish: string;
  isSent: boolean;
  isGivenUp?: boolean;
}

/** Everything that a press confirms. If any of it changes, the press no longer counts. */
const wishOf = (state: PlanState) => {
  const { stage, step, paymentMethod, origin, params } = state;
  return JSON.stringify([
    stage,
    step,
    paymentMethod,
    // Without a vehicle, a new nonce doesn't count, since it can't start another trip while a
    // request is on its way.
    params.quickUnitId && params.quickNonce,
    // Without a pickup from the map, the position at the press doesn't count: the request uses the
    // one that the phone has when it is sent.
    quoteKeyOf(state, state.destination, isPickupFromMap(state) ? origin : NOWHERE),
  ]);
};
const NOWHERE = { latitude: 0, longitude: 0 };
