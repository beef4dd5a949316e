import { messageOf } from '@/core/tools/useAction';
import { getRideLocationResult } from '@/passenger/maps/deviceLocation';

import { readActiveRide } from '../activeRide';
import { rememberedRidePayment } from '../payment/paymentMethods';
import { safeCoordinate, shortAddress } from '../places';
import { requestRide } from '../requestRide';
import { isLiveRideRequest } from '../stage';
import { confirmAgreed, LookAgain } from './agreement';
import {
  demoRunIdOf,
  fareFigures,
  isExclusive,
  isKeltosTreat,
  isQuickDock,
  isQuoteValid,
  isServerDemo,
  needsPickupChoice,
  pickupModeOf,
  type Quote,
  quickMatches,
  quoteKeyOf,
  quoteRequest,
} from './quoteFigures';
import { askForQuote, isDemoQuote, type Quotes } from './quotes';
import type { PickupMode, PlanState, Step } from './state';
import type { Terms } from './terms';
import type { PlanWork } from './work';

const CREATE_MS = 18_000;

/**
 * From a confirmed price to a ride. Whatever gets lost on the way, one wish makes one ride: a request
 * without an answer is looked up before another one goes out.
 */
export function createRequest(work: PlanWork, quotes: Quotes, terms: Terms) {
  const { get, set, say, live } = work;
  /** Set before the first wait, so that two presses never overlap. */
  let isChecking = false;
  let isSending = false;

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

  /** The last button of the planner. */
  async function confirmRide(): Promise<void> {
    // What the passenger has agreed to: later quotes are measured against it.
    const agreed = get();
    if (isWithoutVehicle(agreed)) {
      say('Vuelve al mapa y elige un vehículo.');
      return;
    }
    if (!hasWay(agreed) || agreed.isRequesting || isChecking) return;
    if (!isQuoteValid(agreed)) {
      set({ step: 2 });
      say('La cotización venció o cambió. Vuelve a verificarla antes de confirmar.');
      return;
    }
    isChecking = true;
    say('');
    try {
      await check(agreed);
    } finally {
      isChecking = false;
    }
  }

  async function check(agreed: PlanState): Promise<void> {
    const pickup = () => pickupModeOf(get()) ?? 'WALK_TO_PICKUP';
    if (isQuickDock(agreed)) {
      const issue = needsPickupChoice(agreed)
        ? 'Confirma cómo llegarás al punto de recogida.'
        : fareFigures(agreed).paymentIssue;
      if (issue) say(issue);
      else await submitRideRequest(pickup(), agreed);
      return;
    }
    if (isStoppedByDemo() || !agreed.destination) return;
    let quote: Quote;
    try {
      quote = await quotes.requestQuotePreview(agreed.destination);
    } catch (failure) {
      // The next press asks again: until then the price that was agreed to stays in sight.
      if (agreed.quote) quotes.take(agreed.quote, agreed.quotedKey);
      if (!(await terms.handleTermsRequired(failure))) {
        say(messageOf(failure, 'No pudimos validar el punto de recogida.'));
      }
      return;
    }
    if (quote.available !== true) {
      say(quote.message || 'Este viaje todavía no está disponible en Kelto.');
    } else if (!quote.pickupChoiceRequired || pickupModeOf(get())) {
      await submitRideRequest(pickup(), agreed);
    } else if (agreed.params.quickUnitId) {
      set({ step: 2 });
      say('Elige cómo quieres que te recoja el KELTO y revisa el precio.');
    } else set({ pickupQuestionIsOpen: true });
  }

  async function submitRideRequest(pickup: PickupMode, agreed: PlanState = get()): Promise<void> {
    const state = get();
    if (isWithoutVehicle(state)) {
      say('Vuelve al mapa y elige un vehículo.');
      return;
    }
    if (!hasWay(state) || state.isRequesting || isSending) return;
    if (state.params.quickUnitId && (!isQuoteValid(agreed) || needsPickupChoice(state))) {
      set({ step: 2 });
      say('Elige la recogida y revisa la cotización antes de solicitar el puesto.');
      return;
    }
    const method = rememberedRidePayment(state.paymentMethod);
    if (!method) {
      set({ step: paymentStep() });
      say('Elige una forma de pago.');
      return;
    }
    if (isStoppedByDemo()) return;

    isSending = true;
    say('');
    const chosen = pickupModeOf(state);
    set({
      isRequesting: true,
      stage: 'SEARCHING',
      pickupQuestionIsOpen: false,
      ...(isExclusive(state) && (!state.params.quickUnitId || chosen) && { pickupChoice: pickup }),
    });
    try {
      if (!(await recover())) await create(isExclusive(state) ? pickup : 'WALK_TO_PICKUP', agreed);
    } catch (failure) {
      set({ stage: 'READY' });
      if (failure instanceof LookAgain && failure.step) set({ step: failure.step });
      if (!(await terms.handleTermsRequired(failure))) {
        say(messageOf(failure, 'No pudimos iniciar la búsqueda Kelto.'));
      }
    } finally {
      isSending = false;
      set({ isRequesting: false });
    }
  }

  /** Is there a ride already? Then it is shown, and none is made. */
  async function recover(): Promise<boolean> {
    const { ride } = live.store.getState();
    if (ride && isLiveRideRequest(ride)) {
      say('Ya tienes una solicitud activa. Revisa su estado antes de crear otra.');
      return true;
    }
    if (!get().isUnconfirmed) return false;
    const active = await readActiveRide().catch(() => {
      throw new Error(
        'Aún no pudimos comprobar tu solicitud anterior. No volveremos a cobrar ni reservar puestos hasta recuperar la conexión.',
      );
    });
    set({ isUnconfirmed: false });
    if (!active || !isLiveRideRequest(active)) return false;
    live.adoptRide(active);
    say('Recuperamos tu solicitud anterior; no creamos otra.');
    return true;
  }

  async function create(pickup: PickupMode, agreed: PlanState): Promise<void> {
    const { destination, originLabel } = get();
    if (!destination) return;
    await standWhereThePhoneIs();
    const state = get();
    const { origin } = state;
    const answer = await askForQuote(
      quoteRequest({ ...state, originLabel }, destination, origin, pickup),
    );
    const isMistaken = isServerDemo(state) && answer.available === true && !isDemoQuote(answer);
    if (isMistaken) throw new Error('No pudimos verificar la cotización.');
    const { quoteId } = answer;
    if (answer.available !== true || !quoteId || !quickMatches(state, answer)) {
      throw new Error(
        answer.message || 'No pudimos generar una cotización vigente para este viaje.',
      );
    }
    quotes.take(answer, quoteKeyOf(state, destination, origin, pickup));
    confirmAgreed(agreed, answer, get());
    await send(quoteId);
  }

  /** A place that was chosen on the map stays; else the driver comes to where the passenger is now. */
  async function standWhereThePhoneIs() {
    if (get().originIsPinned && !isQuickDock(get())) return;
    const found = await getRideLocationResult();
    if (found.status !== 'ready') {
      throw new Error(
        'No pudimos confirmar tu ubicación exacta. Usa el botón del mapa para fijar el punto de recogida.',
      );
    }
    const { origin, originLabel } = get();
    set({
      origin: safeCoordinate(found.coords, origin),
      ...(found.label && { originLabel: shortAddress(found.label, originLabel) }),
    });
  }

  async function send(quoteId: string) {
    const { paymentMethod, userId, params, destination } = get();
    if (!paymentMethod) return;
    const isFree = isKeltosTreat(paymentMethod, get()) && !isServerDemo(get());
    const wish = { quoteId, paymentMethod, userId, isFree };
    const requested = await requestRide(wish, { timeout: CREATE_MS });
    set({ isUnconfirmed: !requested });
    if (!requested) {
      throw new Error(
        'No podemos confirmar si tu solicitud llegó a Kelto. Revisa tu conexión y pulsa de nuevo para consultar su estado; no duplicaremos el viaje.',
      );
    }
    live.adoptRide(requested.ride);
    if (requested.isFound) {
      say('Tu solicitud se registró. Recuperamos la confirmación desde Kelto.');
      return;
    }
    if (requested.ride.demo || params.quickFlexible || !destination) return;
    await work
      .doors()
      .remember(destination.address)
      .catch(() => undefined);
  }

  return {
    requestRide: confirmRide,
    submitRideRequest,
    /** The search shows no more; what has been sent may still become a ride, and then it shows. */
    leaveSearch: () => set({ stage: 'READY' }),
    isBusy: () => isChecking || isSending || get().isRequesting || get().isUnconfirmed,
  };
}
