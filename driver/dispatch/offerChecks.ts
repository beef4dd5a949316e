import { serviceNow } from '@/core/api/serviceTime';
import type { JourneyBundle, JourneyCandidate } from '@/domain/journeys';
import { plural } from '@/domain/plural';
import { finite } from '@/driver/kit/finite';

/**
 * Checks whether this unit can still accept an offer. If it can't, the result is a sentence that
 * says why and what to do, and nothing is sent. Times are compared with the service's clock.
 */

/** An offer as it may arrive: any field can be missing. */
export type Offer = Partial<JourneyCandidate> & {
  /** When the recommendation ends. The local service doesn't send this, only `expiresAt`. */
  recommendedUntil?: string | null;
  /** The minutes of the detour, if the offer doesn't name them itself. */
  detourBreakdown?: Partial<Record<'pickup' | 'dropoff', { minutes?: number }>>;
};

/** A recommended group, or an answer without one. */
export interface OfferedBundle {
  batchId: string | null;
  expiresAt: string | null;
  seatsAvailable?: unknown;
  recommendedSeats?: unknown;
  candidates: readonly Offer[];
}

/** The unit's seats now. Figures that aren't known don't prevent an offer from being accepted. */
export interface SeatState {
  manualFull?: boolean;
  seatsAvailable?: unknown;
  occupiedSeats?: unknown;
  reservedSeats?: unknown;
}

export function offerExpired(time: string | null | undefined, now = serviceNow()): boolean {
  return Boolean(time) && Date.parse(String(time)) <= now;
}

export function candidateAcceptanceIssue(
  offer: Offer,
  unit: SeatState,
  now = serviceNow(),
): string | null {
  if (!String(offer.requestId ?? '').trim()) {
    return 'Esta solicitud no tiene un identificador válido. Actualiza la lista.';
  }
  if (offerExpired(offer.recommendedUntil, now) || offerExpired(offer.expiresAt, now)) {
    return 'Esta oferta venció. Actualiza las solicitudes compatibles.';
  }
  const needed = seatsNeeded(offer);
  if (needed === null) {
    return 'La solicitud no tiene una cantidad válida de puestos. Actualiza la lista.';
  }
  if (unit.manualFull) {
    return 'Marcaste tu unidad como llena. Abre los cupos antes de aceptar.';
  }
  const free = nonnegativeFinite(unit.seatsAvailable);
  if (free !== null && needed > free) {
    return `El pasajero necesita ${seats(needed)}, pero solo hay ${free} disponible${plural(free)}. Actualiza los cupos.`;
  }
  if (offer.exclusiveRide && takenSeats(unit) > 0) {
    return 'El viaje privado necesita una unidad sin otros pasajeros. Actualiza el recorrido.';
  }
  return null;
}

export function bundleAcceptanceIssue(
  bundle: OfferedBundle | JourneyBundle,
  unit: SeatState = {},
  now = serviceNow(),
): string | null {
  const { batchId, expiresAt, seatsAvailable, recommendedSeats, candidates } =
    bundle as OfferedBundle;
  if (!String(batchId ?? '').trim()) {
    return 'La recomendación ya no está disponible. Actualiza la lista.';
  }
  if (offerExpired(expiresAt, now)) {
    return 'Esta recomendación venció. Kelto debe calcular una nueva.';
  }
  if (candidates.length === 0) {
    return 'La recomendación no tiene solicitudes vigentes. Actualiza la lista.';
  }

  const met = new Set<string>();
  for (const offer of candidates) {
    // The seats are counted together below.
    const issue = candidateAcceptanceIssue(offer, { manualFull: unit.manualFull }, now);
    if (issue) return issue;
    const id = String(offer.requestId);
    if (met.has(id)) return 'La recomendación contiene una solicitud repetida. Actualízala.';
    met.add(id);
  }

  const free = nonnegativeFinite(unit.seatsAvailable) ?? nonnegativeFinite(seatsAvailable);
  const together = candidates.reduce((sum, offer) => sum + (seatsNeeded(offer) ?? 0), 0);
  const asked = Math.max(together, nonnegativeFinite(recommendedSeats) ?? 0);
  if (free !== null && asked > free) {
    return 'La combinación supera los puestos disponibles. Kelto debe recalcularla.';
  }
  const isPrivate = candidates.some(({ exclusiveRide }) => exclusiveRide);
  if (isPrivate && (candidates.length > 1 || takenSeats(unit) > 0)) {
    return 'Un viaje privado no puede combinarse con otros pasajeros.';
  }
  return null;
}

export function nonnegativeFinite(value: unknown): number | null {
  const number = finite(value);
  return number !== undefined && number >= 0 ? number : null;
}

/**
 * How many seats an offer needs. If it doesn't say, each person needs one. Null if the number is
 * invalid, such as 0.
 */
function seatsNeeded({ seatsToReserve, partySize }: Offer): number | null {
  const count = nonnegativeFinite(seatsToReserve ?? partySize);
  return count && Number.isInteger(count) ? count : null;
}

const takenSeats = ({ occupiedSeats, reservedSeats }: SeatState) =>
  (nonnegativeFinite(occupiedSeats) ?? 0) + (nonnegativeFinite(reservedSeats) ?? 0);

const seats = (count: number) => `${count} puesto${plural(count)}`;
