import { serviceNow } from '@/core/api/serviceTime';
import type { JourneyStop } from '@/domain/journeys';
import { plural } from '@/domain/plural';
import { codeOf } from '@/domain/tripPayment';

/** Which stop of the itinerary comes next, and what may be done at it now. */

type Stop = Partial<JourneyStop>;

const CLOSED = 'COMPLETED DONE FINISHED CANCELED CANCELLED SKIPPED NO_SHOW BOARDED DROPPED'.split(
  ' ',
);
const PICKUP_WAIT_SECONDS = 120;
const CLOCK_TOLERANCE_MS = 60_000;

export const isTerminalStop = (status: unknown) => CLOSED.includes(codeOf(status));

/** Whether the passenger may get off anywhere, so that there is no place to drive to. */
const isFlexibleDropoff = ({ type, flexibleDropoff }: Stop) =>
  codeOf(type) === 'DROPOFF' && flexibleDropoff === true;

const openStops = <Any extends Stop>(stops: readonly Any[] | null | undefined): Any[] =>
  Array.isArray(stops) ? stops.filter(({ id, status }) => id && !isTerminalStop(status)) : [];

export function nextActiveKeltoStop<Any extends Stop>(
  stops: readonly Any[] | null | undefined,
): Any | null {
  const open = openStops(stops)
    .map((stop, position) => ({ stop, position, sequence: sequenceOf(stop) }))
    .sort((a, b) => {
      const bySequence = a.sequence === null || b.sequence === null ? 0 : a.sequence - b.sequence;
      return bySequence || a.position - b.position;
    })
    .map(({ stop }) => stop);
  return open.find((stop) => !isFlexibleDropoff(stop)) ?? open[0] ?? null;
}

function sequenceOf({ sequence }: Stop): number | null {
  const number = Number(sequence ?? NaN);
  return Number.isFinite(number) && number >= 0 ? number : null;
}

/** The open stops that the unit must drive to. */
export const physicalKeltoStops = <Any extends Stop>(stops: readonly Any[] | null | undefined) =>
  openStops(stops).filter((stop) => !isFlexibleDropoff(stop));

export const nextPhysicalKeltoStop = <Any extends Stop>(stops: readonly Any[] | null | undefined) =>
  nextActiveKeltoStop(physicalKeltoStops(stops));

/**
 * Seconds until the driver may leave without the passenger. Null unless the unit has arrived at a
 * pickup at a known time.
 */
export function pickupWaitRemainingSeconds(
  { type, status, arrivedAt, waitEndsAt }: Stop,
  now = serviceNow(),
  waitSeconds = PICKUP_WAIT_SECONDS,
): number | null {
  if (type !== 'PICKUP' || codeOf(status) !== 'ARRIVED' || !arrivedAt) return null;
  const arrived = Date.parse(arrivedAt);
  if (Number.isNaN(arrived) || arrived - now > CLOCK_TOLERANCE_MS) return null;
  // For a reserved ride, the wait doesn't begin before the agreed time.
  const end = Date.parse(waitEndsAt ?? '') || arrived + waitSeconds * 1000;
  return Math.max(0, Math.ceil((end - now) / 1000));
}

export type StopAction = 'ARRIVE' | 'COMPLETE' | 'NO_SHOW';

/** Why the action isn't possible now, or null. */
export function stopTransitionIssue(
  stop: Stop | null | undefined,
  action: StopAction,
  now = serviceNow(),
): string | null {
  if (!stop?.id) return 'La parada ya no está disponible. Actualiza el recorrido.';
  if (isTerminalStop(stop.status)) {
    return 'La parada ya se cerró. Actualiza el recorrido antes de continuar.';
  }
  const hasArrived = codeOf(stop.status) === 'ARRIVED';
  if (action === 'ARRIVE') {
    return hasArrived ? 'La llegada ya se registró. Actualiza el recorrido.' : null;
  }
  if (!hasArrived) return 'Primero confirma la llegada a esta parada.';
  if (action === 'COMPLETE') return null;

  if (stop.type !== 'PICKUP') return 'Solo puedes registrar ausencia en una recogida.';
  const seconds = pickupWaitRemainingSeconds(stop, now);
  if (seconds === null) {
    return 'La hora de llegada todavía no está confirmada. Actualiza la parada.';
  }
  if (seconds === 0) return null;
  return `Debes esperar ${seconds} segundo${plural(seconds)} antes de marcar ausencia.`;
}
