import { serviceNow } from '@/core/api/serviceTime';
import { follow } from '@/core/tools/follow';
import { pause } from '@/core/tools/pause';
import { haptics } from '@/device/haptics';
import { links } from '@/device/links';
import { codeOf, isManualKeltoPayment } from '@/domain/tripPayment';
import { instantOf, venezuelaTime } from '@/domain/venezuelaTime';
import { chooseDropoffCash } from '@/driver/journey/dropoffCash';
import { stopOnward } from '@/driver/journey/figures';
import { paid, withRiders } from '@/driver/journey/passengers';
import { keltoBoardingPaymentReady, methodOf } from '@/driver/journey/paymentRules';
import { keltoPaymentShort } from '@/driver/journey/paymentTexts';
import type { OperationStop } from '@/driver/journey/readJourney';
import { arriveAtStop, completeStop, releaseStop } from '@/driver/journey/stopCalls';
import { pickupWaitRemainingSeconds } from '@/driver/journey/stopRules';

import type { ActionTools } from './actionTools';
import { isAtPickup } from './figures';
import { nextStopMeters, proximityOf } from './gate';
import { type OperationState, type Question } from './state';
import type { StopTurn } from './stopTurn';

/** Time for a dialog to close before the next one opens, so that they don't overlap. */
const DIALOG_LEAVES_MS = 90;

/**
 * Says how long the wait will be. A driver who arrives early at a reserved pickup may have people
 * aboard, who would have to wait as well.
 */
function waitText({ agreedAt = '' }: OperationStop): string {
  return instantOf(agreedAt) > serviceNow()
    ? `la espera terminará 2 minutos después de la hora reservada: ${venezuelaTime(agreedAt)}`
    : 'comenzarán 2 minutos de espera.';
}

/** What a driver does at the next stop. */
export function createStopActions(tools: ActionTools, turn: StopTurn) {
  const { unitId, get, set, sayFailed, ask } = tools;
  const { run, verifyStopTransition } = turn;
  /** The stop about which the driver has been asked because the navigator reported an arrival. */
  let guidedStopId: string | null = null;
  /** The stops whose wait dialog has already opened. It opens by itself only once for each stop. */
  const waitedStopIds = new Set<string>();

  function openWait(stopId: string) {
    waitedStopIds.add(stopId);
    set({ waitIsOpen: true });
  }

  async function closeWait() {
    set({ waitIsOpen: false });
    await pause(DIALOG_LEAVES_MS);
  }

  /** Closes the wait dialog to ask a question. If the answer is no, the dialog opens again. */
  async function askFromWait(question: Question): Promise<boolean> {
    await closeWait();
    const isYes = await ask(question);
    if (!isYes && isAtPickup(get())) set({ waitIsOpen: true });
    return isYes;
  }

  /**
   * Asks about an arrival for as long as `stands` holds. Once the arrival has been confirmed
   * elsewhere, the question must close, or the wait dialog would open over it.
   */
  async function askWhile(
    stands: (state: OperationState) => boolean,
    question: Question,
  ): Promise<boolean> {
    let wasThere = false;
    const answered = ask(question);
    const leave = follow(tools.store, stands, (isThere) => {
      if (wasThere && !isThere) tools.answer(false);
      wasThere = isThere;
    });
    return answered.finally(leave);
  }

  const arriveAt = (
    stop: OperationStop,
    agrees: (() => Promise<boolean>) | undefined,
    failure: string,
  ) =>
    run({
      agrees,
      offline: 'Necesitas conexión para marcar la llegada.',
      async act() {
        await verifyStopTransition(stop.id, 'ARRIVE');
        await arriveAtStop(unitId, stop.id);
        if (stop.type !== 'PICKUP') {
          return 'Llegaste a la bajada. Confirma cuando el pasajero descienda.';
        }
        waitedStopIds.add(stop.id);
        return '';
      },
      feel: haptics.success,
      failure,
    });

  async function arriveNextStop(): Promise<void> {
    const stop = get().journey?.nextStop;
    if (!stop) return;
    const isPickup = stop.type === 'PICKUP';
    const question = {
      title: '¿Ya llegaste al punto?',
      message: `Al confirmar, avisaremos a ${nameIn(stop)} y ${waitText(stop)}`,
      confirmText: 'Sí, avisar',
    };
    const isDone = await arriveAt(
      stop,
      isPickup ? () => askWhile(isAhead(stop.id), question) : undefined,
      'No pudimos marcar la llegada. Verifica el estado actual antes de reintentar.',
    );
    if (isDone && isPickup) openWait(stop.id);
  }

  /** Asks the driver to confirm an arrival that the navigator has reported. */
  async function onNavigationArrival(stopId: string): Promise<void> {
    const stop = get().journey?.nextStop;
    if (!stop || stop.id !== stopId || stop.flexibleDropoff) return;
    if (codeOf(stop.status) === 'ARRIVED' || guidedStopId === stopId) return;
    // Leave another question open, since the driver may be about to press its "yes".
    if (turn.isTaken() || get().question) return;
    guidedStopId = stopId;
    const isPickup = stop.type === 'PICKUP';
    const question = isPickup
      ? {
          title: '¿Ya llegaste al punto?',
          message: `Confirma que estás en el punto. Avisaremos a ${nameIn(stop)} y ${waitText(stop)}`,
          confirmText: 'Sí, avisar',
        }
      : {
          title: '¿Ya llegaste a la bajada?',
          message: `Confirma que llegaste al punto de bajada de ${nameIn(stop)}.`,
          confirmText: 'Confirmar llegada',
        };
    const isDone = await arriveAt(
      stop,
      // The driver didn't press anything to get this question, so it also closes when the unit
      // drives on.
      () => askWhile((state) => isAhead(stopId)(state) && isAtNextStop(state), question),
      'No pudimos confirmar la llegada. Actualiza la ruta antes de repetir.',
    );
    if (!isDone) guidedStopId = null;
    else if (isPickup) openWait(stop.id);
  }

  async function completeNextStop(): Promise<void> {
    const stop = get().journey?.nextStop;
    if (!stop) return;
    const isPickup = stop.type === 'PICKUP';
    const method = methodOf(stop);
    if (isPickup && !keltoBoardingPaymentReady(method, stop.paymentStatus)) {
      sayFailed(NOT_READY[method] ?? 'KELTO aún no ha confirmado el pago.');
      return;
    }
    await run({
      agrees: () =>
        isPickup
          ? askFromWait({
              title: '¿El pasajero ya se montó?',
              message: `Confirma que ${withRiders(nameIn(stop), stop.riders)} ya está dentro de la unidad. Kelto marcará sus puestos como ocupados.`,
              confirmText: 'Sí, está a bordo',
            })
          : ask({
              title: 'Confirmar bajada',
              message: `${nameFirst(stop)} ya bajó. ${keltoPaymentShort(stop)} · ${paid(stop) ? 'Pago confirmado. No cobres de nuevo.' : 'Pago pendiente.'}`,
              confirmText: 'Ya bajó',
            }),
      offline: 'Necesitas conexión para confirmar esta acción.',
      async act() {
        const journey = await verifyStopTransition(stop.id, 'COMPLETE');
        const request = journey.passengers.find(
          ({ requestId }) => requestId === stop.requestId,
        )?.request;
        const cash = isPickup
          ? undefined
          : await chooseDropoffCash(request ?? {}, stop.passengerName);
        if (cash === null) return null;
        await completeStop(unitId, stop.id, cash);
        if (!isPickup) {
          return cash?.cashOutcome === 'NOT_RECEIVED'
            ? 'Bajada confirmada. Pago pendiente de revisión.'
            : 'Bajada confirmada. Puestos actualizados por Kelto.';
        }
        return isManualKeltoPayment(method) && !paid(stop)
          ? 'Pasajero a bordo. Ahora confirma el cobro.'
          : 'Pasajero a bordo.';
      },
      feel: haptics.success,
      feelFailure: haptics.error,
      failure: 'No pudimos confirmar la parada. Verifica su estado antes de reintentar.',
    });
  }

  async function markNoShow(): Promise<void> {
    const stop = get().journey?.nextStop;
    if (!stop || pickupWaitRemainingSeconds(stop) !== 0) return;
    await run({
      agrees: () =>
        askFromWait({
          title: '¿No se presentó?',
          message: `${nameFirst(stop)} agotó el tiempo de espera. Al confirmar se liberará la reserva y Kelto continuará con la siguiente parada.`,
          confirmText: 'Confirmar ausencia',
          destructive: true,
        }),
      offline: 'Necesitas conexión para cerrar esta recogida.',
      async act() {
        await verifyStopTransition(stop.id, 'NO_SHOW');
        await releaseStop(unitId, stop.id, false);
        return 'Ausencia registrada. Reserva liberada por Kelto.';
      },
      feel: haptics.warning,
      failure: 'No pudimos registrar la ausencia. Verifica el estado antes de reintentar.',
    });
  }

  async function callCurrentPassenger(): Promise<void> {
    const phone = (get().journey?.nextStop?.passengerPhone ?? '').replace(/[^\d+]/g, '');
    if (phone) {
      haptics.selection();
      await links.dial(phone).catch(() => sayFailed('No pudimos abrir el marcador del teléfono.'));
      return;
    }
    await closeWait();
    await ask({
      title: 'Teléfono no disponible',
      message: 'No encontramos un número de teléfono disponible para este pasajero.',
      confirmText: 'Entendido',
    });
    if (isAtPickup(get())) set({ waitIsOpen: true });
  }

  return {
    arriveNextStop,
    onNavigationArrival,
    completeNextStop,
    markNoShow,
    callCurrentPassenger,
    /**
     * Opens the wait dialog by itself, once for each pickup. The dock's button and a confirmed
     * arrival open it too. It waits for the end of another action at a stop, such as a question about
     * somebody who has just cancelled: until then, its buttons would do nothing. It closes when the
     * driver drives on to another stop without an answer, since it would cover the way there.
     */
    followNextStop: () =>
      follow(
        tools.store,
        ({ journey, isAtStop, isDriving }) => {
          const hasLeft = isDriving && stopOnward({ journey }) !== null;
          return [
            journey?.nextStop?.id ?? null,
            isAtPickup({ journey }) && !isAtStop && !hasLeft,
          ] as const;
        },
        ([stopId, isWaiting]) => {
          if (guidedStopId !== stopId) guidedStopId = null;
          if (!isWaiting) set({ waitIsOpen: false });
          else if (stopId && !waitedStopIds.has(stopId)) openWait(stopId);
        },
      ),
  };
}

const NOT_READY: Record<string, string> = {
  PAGO_MOVIL: 'El estado de Pago Móvil requiere revisión. Actualiza la jornada.',
  USDT: 'Espera la verificación de USDT en Kelto antes del abordaje.',
};

const isAhead =
  (stopId: string) =>
  ({ journey }: OperationState) =>
    journey?.nextStop?.id === stopId && codeOf(journey.nextStop.status) !== 'ARRIVED';

const isAtNextStop = (state: OperationState) =>
  proximityOf(nextStopMeters(state)) === 'EN EL PUNTO';

const nameIn = ({ passengerName }: OperationStop) => passengerName || 'el pasajero';
const nameFirst = ({ passengerName }: OperationStop) => passengerName || 'El pasajero';
