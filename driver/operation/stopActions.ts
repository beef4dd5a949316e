import { api } from '@/core/api/client';
import { messageOf } from '@/core/tools/useAction';
import { showKeltoActions } from '@/core/ui/dialogs';
import { haptics } from '@/device/haptics';
import { links } from '@/device/links';
import type { JourneyStop } from '@/domain/journeys';
import { codeOf, isManualKeltoPayment } from '@/domain/tripPayment';
import { chooseDropoffCash } from '@/driver/dispatch/dropoffCash';
import {
  arriveKeltoStop,
  completeKeltoStop,
  getActiveKeltoJourney,
  markKeltoPassengerNoShow,
} from '@/driver/dispatch/journeyInterface';
import { paid } from '@/driver/dispatch/passengers';
import { keltoBoardingPaymentReady } from '@/driver/dispatch/paymentRules';
import { keltoPaymentShort } from '@/driver/dispatch/paymentTexts';
import {
  isTerminalStop,
  nextPhysicalKeltoStop,
  pickupWaitRemainingSeconds,
  type StopAction,
  stopTransitionIssue,
} from '@/driver/dispatch/stopRules';

import { isAtPickup } from './figures';
import { type OperationStop, readJourney } from './readJourney';
import { follow, type Question } from './state';
import { orSettled, pause, type Work } from './work';

/** A dialog leaves before the next one comes: two at once would lie on each other. */
const DIALOG_LEAVES_MS = 90;
const SHEET_LEAVES_MS = 150;

interface Action {
  /** A no ends it quietly. */
  agrees?: () => Promise<boolean>;
  offline: string;
  /** Checks, and tells the service. Yields the words for the driver, or null after a change of mind. */
  act: () => Promise<string | null>;
  failure: string;
  feel?: () => void;
  feelFailure?: () => void;
}

/** What a driver does at the stops. Each action looks at the service's journey before it tells it anything. */
export function createStopActions(work: Work) {
  const { unitId, get, set, say, ask, refresh } = work;
  /** Set before the first question, so that two actions never overlap. */
  let isActing = false;
  /** For which stop the guide's arrival has been asked about. */
  let guidedStopId: string | null = null;
  /** The wait comes up by itself once for each stop. */
  let waitedStopId: string | null = null;

  async function run({
    agrees,
    offline,
    act,
    failure,
    feel,
    feelFailure,
  }: Action): Promise<boolean> {
    if (!unitId || get().busy || isActing) return false;
    isActing = true;
    try {
      if (agrees && !(await agrees())) return false;
      return await work.busyWhile(async () => {
        say('');
        try {
          if (!get().online) throw new Error(offline);
          const words = await act();
          if (words === null) return false;
          feel?.();
          await refresh();
          say(words);
          return true;
        } catch (error) {
          await refresh();
          say(messageOf(error, failure));
          feelFailure?.();
          return false;
        }
      });
    } finally {
      isActing = false;
    }
  }

  /** The stop as the driver sees it is still the one that the service waits for. */
  async function verifyStopTransition(stopId: string, action: StopAction) {
    if (!unitId) throw new Error('No hay unidad activa para confirmar esta parada.');
    const sent = await getActiveKeltoJourney(unitId);
    const stops = sent ? readJourney(sent).stops : [];
    const isArrivedPickup = ({ id, type, status }: OperationStop) =>
      id === stopId && type === 'PICKUP' && codeOf(status) === 'ARRIVED';
    const next = nextPhysicalKeltoStop(stops);
    const stop =
      (action === 'COMPLETE' && stops.find(isArrivedPickup)) || (next?.id === stopId ? next : null);
    if (!sent || !stop) {
      throw new Error('El itinerario cambió. Actualiza la ruta antes de confirmar.');
    }
    const issue = stopTransitionIssue(stop, action);
    if (issue) throw new Error(issue);
    return sent;
  }

  const statusIn = ({ stops }: { stops: readonly JourneyStop[] }, stopId: string) =>
    stops.find(({ id }) => id === stopId)?.status;

  const arrive = (stopId: string) =>
    orSettled(
      unitId,
      () => arriveKeltoStop(unitId, stopId),
      (journey) => ['ARRIVED', 'COMPLETED'].includes(statusIn(journey, stopId) ?? ''),
    );

  const complete = (stopId: string, call: () => Promise<unknown>) =>
    orSettled(unitId, call, (journey) => statusIn(journey, stopId) === 'COMPLETED');

  const release = (stopId: string, driverDidNotPickup: boolean) =>
    orSettled(
      unitId,
      () => markKeltoPassengerNoShow(unitId, stopId, driverDidNotPickup),
      (journey) => ['NO_SHOW', 'CANCELLED'].includes(statusIn(journey, stopId) ?? ''),
    );

  /** A passenger who is waited for: who is it, and at which stop. */
  async function findPassenger(requestId: string, stopId: string, type: JourneyStop['type']) {
    const journey = await getActiveKeltoJourney(unitId);
    const passenger = journey?.passengers.find((each) => each.requestId === requestId);
    const stop = journey?.stops.find(
      (each) => each.id === stopId && each.requestId === requestId && each.type === type,
    );
    return { passenger, stop };
  }

  function openWait(stopId: string) {
    waitedStopId = stopId;
    set({ waitIsOpen: true });
  }

  async function closeWait() {
    set({ waitIsOpen: false });
    await pause(DIALOG_LEAVES_MS);
  }

  /** Asks in place of the wait dialog; a no brings it back. */
  async function askFromWait(question: Question): Promise<boolean> {
    await closeWait();
    const isYes = await ask(question);
    if (!isYes && isAtPickup(get())) set({ waitIsOpen: true });
    return isYes;
  }

  const arriveAt = (stop: OperationStop, question: Question | null, failure: string) =>
    run({
      agrees: question ? () => ask(question) : undefined,
      offline: 'Necesitas conexión para marcar la llegada.',
      async act() {
        await verifyStopTransition(stop.id, 'ARRIVE');
        await arrive(stop.id);
        if (stop.type !== 'PICKUP') {
          return 'Llegaste a la bajada. Confirma cuando el pasajero descienda.';
        }
        waitedStopId = stop.id;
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
      message: `Al confirmar, avisaremos a ${nameIn(stop)} y comenzarán 2 minutos de espera.`,
      confirmText: 'Sí, avisar',
    };
    const isDone = await arriveAt(
      stop,
      isPickup ? question : null,
      'No pudimos marcar la llegada. Verifica el estado actual antes de reintentar.',
    );
    if (isDone && isPickup) openWait(stop.id);
  }

  /** The navigator says that the unit has arrived; the driver confirms it. */
  async function onNavigationArrival(stopId: string): Promise<void> {
    const stop = get().journey?.nextStop;
    if (!stop || stop.id !== stopId || stop.flexibleDropoff) return;
    if (codeOf(stop.status) === 'ARRIVED' || guidedStopId === stopId || isActing || get().busy)
      return;
    guidedStopId = stopId;
    const isPickup = stop.type === 'PICKUP';
    const question = isPickup
      ? {
          title: '¿Ya llegaste al punto?',
          message: `Confirma que estás en el punto. Avisaremos a ${nameIn(stop)} y comenzarán 2 minutos de espera.`,
          confirmText: 'Sí, avisar',
        }
      : {
          title: '¿Ya llegaste a la bajada?',
          message: `Confirma que llegaste al punto de bajada de ${nameIn(stop)}.`,
          confirmText: 'Confirmar llegada',
        };
    const isDone = await arriveAt(
      stop,
      question,
      'No pudimos confirmar la llegada. Actualiza la ruta antes de repetir.',
    );
    if (!isDone) guidedStopId = null;
    else if (isPickup) openWait(stop.id);
  }

  async function completeNextStop(): Promise<void> {
    const stop = get().journey?.nextStop;
    if (!stop) return;
    const isPickup = stop.type === 'PICKUP';
    const method = codeOf(stop.paymentMethod) || 'CASH';
    if (isPickup && !keltoBoardingPaymentReady(method, stop.paymentStatus)) {
      say(NOT_READY[method] ?? 'KELTO aún no ha confirmado el pago.');
      return;
    }
    await run({
      agrees: () =>
        isPickup
          ? askFromWait({
              title: '¿El pasajero ya se montó?',
              message: `Confirma que ${nameIn(stop)} ya está dentro de la unidad. Kelto marcará sus puestos como ocupados.`,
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
        const cash = isPickup ? undefined : await chooseDropoffCash(request ?? {});
        if (cash === null) return null;
        await complete(stop.id, () => completeKeltoStop(unitId, stop.id, cash));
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

  /** From the list of stops: a passenger who got on elsewhere, or was never picked up. */
  async function resolvePickup(
    stopId: string,
    requestId: string,
    name: string,
    wasNotPickedUp: boolean,
  ): Promise<void> {
    if (!get().online) return;
    await run({
      async agrees() {
        set({ sheet: null, waitIsOpen: false });
        await pause(SHEET_LEAVES_MS);
        return ask(
          wasNotPickedUp
            ? {
                title: 'No lo recogí',
                message: `Confirma que no recogiste a ${name}. Se liberará la reserva y se protegerá su pago.`,
                confirmText: 'Cancelar recogida',
                destructive: true,
              }
            : {
                title: 'Confirmar abordaje',
                message: `Confirma que ${name} realmente está a bordo. No necesitas regresar al punto de recogida.`,
                confirmText: 'Está a bordo',
              },
        );
      },
      offline: 'Necesitas conexión para confirmar esta acción.',
      async act() {
        const { passenger, stop } = await findPassenger(requestId, stopId, 'PICKUP');
        const fitting = wasNotPickedUp ? ['PENDING', 'ARRIVED'] : ['ARRIVED'];
        if (passenger?.status !== 'ASSIGNED' || !stop || !fitting.includes(stop.status)) {
          throw new Error('La recogida cambió. Actualiza el recorrido.');
        }
        if (wasNotPickedUp) await release(stopId, true);
        else await complete(stopId, () => completeKeltoStop(unitId, stopId));
        return wasNotPickedUp ? 'Recogida cancelada. Reserva liberada.' : 'Pasajero a bordo.';
      },
      failure: 'No pudimos actualizar la recogida.',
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
        await release(stop.id, false);
        return 'Ausencia registrada. Reserva liberada por Kelto.';
      },
      feel: haptics.warning,
      failure: 'No pudimos registrar la ausencia. Verifica el estado antes de reintentar.',
    });
  }

  /** For a passenger who may get off anywhere: now, or some time ago. */
  async function completeFlexibleDropoff(stopId: string, requestId: string): Promise<void> {
    if (!get().online) return;
    let choice: string | null = null;
    await run({
      async agrees() {
        set({ sheet: null });
        await pause(SHEET_LEAVES_MS);
        choice = await showKeltoActions({
          title: 'Registrar bajada',
          message:
            'Cuando estés detenido en un lugar seguro, confirma que todas las personas de la reserva ya bajaron dentro del trayecto.',
          actions: [
            { id: 'now', text: 'Acaba de bajar', role: 'primary' },
            { id: 'late', text: 'Ya bajó antes', role: 'secondary' },
            { id: 'cancel', text: 'Cancelar', role: 'secondary' },
          ],
        });
        return choice === 'now' || choice === 'late';
      },
      offline: 'Necesitas conexión para confirmar esta acción.',
      async act() {
        const { passenger, stop } = await findPassenger(requestId, stopId, 'DROPOFF');
        const isFree = passenger?.request.quickTarget.flexibleDropoff === true;
        if (passenger?.status !== 'BOARDED' || !isFree || !stop) {
          throw new Error('El pasajero ya no está disponible para esta bajada.');
        }
        const cash = await chooseDropoffCash(passenger.request);
        if (cash === null) return null;
        const body = JSON.stringify({ ...cash, regularize: true, lateDropoff: choice === 'late' });
        const path = ['driver', 'units', unitId, 'kelto-stops', stopId, 'flexible-dropoff'];
        // Money may be part of it: sent once only.
        await complete(stopId, () =>
          api(`/${path.map(encodeURIComponent).join('/')}`, { method: 'POST', body }, false),
        );
        return cash?.cashOutcome === 'NOT_RECEIVED'
          ? 'Bajada registrada. Pago pendiente de revisión.'
          : 'Bajada registrada. Puestos liberados.';
      },
      failure: 'No pudimos registrar la bajada.',
    });
  }

  async function callCurrentPassenger(): Promise<void> {
    const phone = (get().journey?.nextStop?.passengerPhone ?? '').replace(/[^\d+]/g, '');
    if (phone) {
      haptics.selection();
      await links.dial(phone).catch(() => say('No pudimos abrir el marcador del teléfono.'));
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
    resolvePickup,
    markNoShow,
    completeFlexibleDropoff,
    callCurrentPassenger,
    /** The dock's button and the arrival open it; it also comes up by itself, once for each pickup. */
    followNextStop: () =>
      follow(
        work.store,
        ({ journey }) => [journey?.nextStop?.id ?? null, isAtPickup({ journey })] as const,
        ([stopId, isWaiting]) => {
          if (guidedStopId !== stopId) guidedStopId = null;
          if (!isWaiting) set({ waitIsOpen: false });
          else if (stopId && waitedStopId !== stopId) openWait(stopId);
        },
      ),
  };
}

export const isOpenDropoffOf =
  (requestId: string) =>
  ({ type, requestId: own, status }: OperationStop) =>
    type === 'DROPOFF' && own === requestId && !isTerminalStop(status);

const NOT_READY: Record<string, string> = {
  PAGO_MOVIL: 'El estado de Pago Móvil requiere revisión. Actualiza la jornada.',
  USDT: 'Espera la verificación de USDT en Kelto antes del abordaje.',
};

const nameIn = ({ passengerName }: OperationStop) => passengerName || 'el pasajero';
const nameFirst = ({ passengerName }: OperationStop) => passengerName || 'El pasajero';
