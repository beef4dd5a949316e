import { isRefusal } from '@/core/api/ambiguousFailure';
import { serviceNow } from '@/core/api/serviceTime';
import { showKeltoConfirm } from '@/core/ui/dialogs';
import type { KeltoJourney } from '@/domain/journeys';
import { instantOf, venezuelaTime } from '@/domain/venezuelaTime';
import { cashToConfirm, confirmCash } from '@/driver/journey/cash';
import { askWhenDropped, chooseDropoffCash } from '@/driver/journey/dropoffCash';
import { isLeaving, paymentPickupStop } from '@/driver/journey/figures';
import { withRiders } from '@/driver/journey/passengers';
import { keltoBoardingPaymentReady } from '@/driver/journey/paymentRules';
import { keltoPaymentAmount, keltoPaymentLabel } from '@/driver/journey/paymentTexts';
import type { OperationStop } from '@/driver/journey/readJourney';
import {
  arriveAtStop,
  completeStop,
  dropFlexible,
  freeToLeave,
  isAwaited,
  releaseStop,
  stopIssue,
} from '@/driver/journey/stopCalls';
import type { StopAction } from '@/driver/journey/stopRules';

import type { Frame } from './frame';

export const CASH_UNSURE =
  'El cobro aún no está confirmado por KELTO. Comprueba el estado antes de reintentar.';

const passengerOf = (journey: KeltoJourney | null, requestId: string | undefined) =>
  journey?.passengers.find((each) => requestId && each.requestId === requestId);

/**
 * The agreed time of a reserved pickup. A driver who arrives early has to wait until two minutes
 * after it, together with everybody aboard.
 */
const hourOf = ({ agreedAt = '' }: OperationStop) =>
  instantOf(agreedAt) > serviceNow() && `Hora reservada: ${venezuelaTime(agreedAt)}`;

/**
 * Actions for passengers who get on, get off and pay. `noteGivenUp` is called for each request whose
 * pickup the driver has given up.
 */
export function createStopActions(frame: Frame, noteGivenUp: (requestId: string) => void) {
  const { get, set, say, run, verify, whileAsking, mustStand } = frame;

  /**
   * This always includes the name. After a lost answer, the same button may already be about the
   * next passenger.
   */
  const messageOf = (stop: OperationStop) =>
    [
      withRiders(stop.passengerName, stop.riders),
      stop.label || 'Confirma únicamente cuando el evento haya ocurrido.',
      hourOf(stop),
    ]
      .filter(Boolean)
      .join(' · ');

  const atStop = (stop: OperationStop, action: StopAction) =>
    run({
      agrees: () =>
        showKeltoConfirm({
          title: titleOf(stop, action),
          message: messageOf(stop),
          confirmText: 'Confirmar',
        }),
      async act() {
        const { unitId } = get();
        const isPickup = stop.type === 'PICKUP';
        mustStand('Detén el vehículo para confirmar la parada.');
        const { journey } = await verify({ isStrict: action === 'ARRIVE' });
        const issue = stopIssue(journey, stop.id, action, 'El itinerario cambió.');
        if (issue) throw new Error(issue);
        const request = passengerOf(journey, stop.requestId)?.request;
        const isDropoff = action === 'COMPLETE' && !isPickup;
        const cash = isDropoff
          ? await whileAsking(() => chooseDropoffCash(request ?? {}, stop.passengerName))
          : undefined;
        if (cash === null) return;
        mustStand('Confirma la parada estando detenido.');
        if (action === 'ARRIVE') return void (await arriveAtStop(unitId, stop.id));
        if (action === 'NO_SHOW') return void (await releaseStop(unitId, stop.id, false));
        const isReady =
          request && keltoBoardingPaymentReady(request.paymentMethod, request.paymentStatus);
        if (isPickup && !isReady) {
          throw new Error('El pago electrónico aún no está confirmado.');
        }
        await completeStop(unitId, stop.id, cash);
      },
    });

  /** Records that a passenger who may get off anywhere has done so, now or some time ago. */
  async function dropAnywhere(requestId: string, stopId: string, name: string): Promise<void> {
    let choice: 'now' | 'late' | null = null;
    await run({
      async agrees() {
        choice = await askWhenDropped(name);
        return choice !== null;
      },
      async act() {
        mustStand('Detén el vehículo y espera una ubicación válida.');
        const { journey } = await verify({ isStrict: false });
        const request = freeToLeave(journey, { requestId, stopId });
        if (!request) throw new Error('La bajada ya no está disponible.');
        const cash = await whileAsking(() => chooseDropoffCash(request, name));
        if (cash === null) return;
        mustStand('Confirma la bajada estando detenido.');
        await dropFlexible(get().unitId, stopId, cash, choice === 'late');
      },
    });
  }

  const cancelPickup = (requestId: string, stopId: string, name: string) =>
    run({
      agrees: () =>
        showKeltoConfirm({
          title: 'No lo recogí',
          message: `${name} · Confirma que no recogiste al pasajero. Se liberará la reserva y se protegerá su pago.`,
          confirmText: 'Cancelar recogida',
          destructive: true,
        }),
      async act() {
        const { journey } = await verify({ isStrict: false });
        if (!isAwaited(journey, { requestId, stopId })) throw new Error('La recogida cambió.');
        await releaseStop(get().unitId, stopId, true);
        noteGivenUp(requestId);
      },
    });

  /**
   * Confirms cash from a passenger aboard, but only once and only for the amount that was shown.
   */
  async function collect(requestId: string): Promise<void> {
    const { unitId, journey: shownJourney } = get();
    const shown = shownJourney?.passengers.find((each) => each.requestId === requestId);
    const stopId = shown && paymentPickupStop(get(), shown)?.id;
    if (!shown || !stopId) {
      say('Recogida no disponible.');
      return;
    }
    const cash = { requestId, stopId, shown };
    /** Somebody who wants to get off often pays first, so their request opens again then. */
    function goBack() {
      const isFree = !get().selectedPassengerId;
      if (isFree && isLeaving(get(), requestId)) set({ selectedPassengerId: requestId });
    }
    await run({
      async agrees() {
        const isYes = await showKeltoConfirm({
          title: 'Confirmar cobro presencial',
          message: `${shown.passengerName} · Confirma únicamente si recibiste ${keltoPaymentAmount(shown)} en ${keltoPaymentLabel(shown.paymentMethod)}.`,
          confirmText: 'Recibí el pago',
        });
        if (!isYes) goBack();
        return isYes;
      },
      async act() {
        const { journey } = await verify();
        const cents = cashToConfirm(journey, cash, 'El importe cambió. Revisa el cobro.');
        mustStand('Detén el vehículo para confirmar el cobro.');
        const { isPaid, failure } = await confirmCash(unitId, cash, cents);
        if (!isPaid && isRefusal(failure)) throw failure;
        if (!isPaid) throw new Error(CASH_UNSURE);
        say('Pago confirmado por KELTO.');
        goBack();
      },
    });
  }

  return { atStop, dropAnywhere, cancelPickup, collect };
}

function titleOf({ type }: OperationStop, action: StopAction): string {
  if (action === 'ARRIVE') return 'Confirmar llegada';
  if (action === 'NO_SHOW') return 'Registrar ausencia';
  return type === 'PICKUP' ? 'Confirmar abordaje' : 'Confirmar bajada';
}
