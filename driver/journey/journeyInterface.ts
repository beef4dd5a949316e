import { ApiError } from '@/core/api/errors';
import { insist } from '@/core/api/insist';
import { read } from '@/core/api/read';
import { settled } from '@/core/api/settled';
import { tell } from '@/core/api/tell';
import { withTerms } from '@/core/session/terms';
import type {
  JourneyBundle,
  JourneyCandidate,
  KeltoJourney,
  RepositionGuidance,
} from '@/domain/journeys';
import { codeOf } from '@/domain/tripPayment';

import type { CashOutcome } from './dropoffCash';
import { takeByHand } from './takenByHand';
import { unitPath } from './unitPath';
import { storeWorkZone, type WorkZone } from './workZones';

/** Most calls about a unit's journey. They reject with the errors of the API client. */

/**
 * Sends a call that takes passengers. If the service asks for accepted terms first, the driver can
 * accept them, and the call is sent again.
 */
const take = <T>(path: string, body?: object) =>
  withTerms('DRIVER_TERMS', () => tell<T>(path, body));

// The journey

export async function getActiveKeltoJourney(unitId: string): Promise<KeltoJourney | null> {
  try {
    const journey = await read<KeltoJourney | null>(unitPath(unitId, 'kelto-journey'));
    return journey?.id ? journey : null;
  } catch (error) {
    if (error instanceof ApiError && (error.status === 404 || error.status === 409)) return null;
    throw error;
  }
}

/** For `settled`: reads the journey, and returns it if it shows that the action was done. */
export const journeyWhere =
  (unitId: string, isDone: (journey: KeltoJourney) => boolean) =>
  async (): Promise<KeltoJourney | undefined> => {
    const journey = await getActiveKeltoJourney(unitId);
    return journey && isDone(journey) ? journey : undefined;
  };

export async function startKeltoJourney(
  unitId: string,
  zone: WorkZone,
  seatCapacity?: number | null,
  airConditioningEnabled?: boolean,
): Promise<KeltoJourney> {
  if (!zone.remote) {
    throw new Error(
      'No pudimos validar esta zona con Kelto. Revisa tu conexión e inténtalo de nuevo.',
    );
  }
  const seats = Number(seatCapacity ?? NaN);
  const wanted = {
    targetZoneId: zone.id,
    ...(typeof airConditioningEnabled === 'boolean' && { airConditioningEnabled }),
    ...(Number.isFinite(seats) && { seatCapacity: seats }),
  };
  const journey = await withTerms('DRIVER_TERMS', () =>
    insist<KeltoJourney>(unitPath(unitId, 'kelto-journey'), wanted),
  );
  await rememberZone(zone);
  return journey;
}

export async function changeKeltoJourneyDirection(
  unitId: string,
  zone: WorkZone,
): Promise<KeltoJourney> {
  if (!zone.remote || !zone.id) throw new Error('La zona debe estar validada por KELTO');
  const path = unitPath(unitId, 'kelto-journey', 'direction');
  // A lost answer mustn't look like a failure. The driver would try again, and turn the unit back.
  const journey = await settled(
    tell<KeltoJourney>(path, { targetZoneId: zone.id }),
    journeyWhere(unitId, ({ targetZoneId }) => targetZoneId === zone.id),
  );
  await rememberZone(zone);
  return journey;
}

/** Ignores errors of the phone's storage, since the service has already accepted the direction. */
const rememberZone = (zone: WorkZone) => storeWorkZone(zone).catch(() => undefined);

export const setKeltoJourneyAutoDirection = (
  unitId: string,
  enabled: boolean,
): Promise<{ autoDirectionEnabled: boolean }> =>
  settled<{ autoDirectionEnabled: boolean }>(
    tell(unitPath(unitId, 'kelto-journey', 'auto-direction'), { enabled }, { method: 'PATCH' }),
    journeyWhere(unitId, ({ autoDirectionEnabled }) => autoDirectionEnabled === enabled),
  );

export const stopKeltoJourney = (unitId: string) => tell(unitPath(unitId, 'kelto-journey', 'stop'));

export type JourneyCapacity = Pick<
  KeltoJourney,
  'manualFull' | 'seatsAvailable' | 'rawSeatsAvailable' | 'capacityState'
>;

export const setKeltoManualFull = (unitId: string, manualFull: boolean): Promise<JourneyCapacity> =>
  settled<JourneyCapacity>(
    tell(unitPath(unitId, 'kelto-journey', 'capacity'), { manualFull }, { method: 'PATCH' }),
    journeyWhere(unitId, (journey) => Boolean(journey.manualFull) === manualFull),
  );

// Offers

export async function getKeltoJourneyCandidates(unitId: string): Promise<JourneyCandidate[]> {
  const answer = await read<JourneyCandidate[] | null>(
    unitPath(unitId, 'kelto-journey', 'candidates'),
  );
  return Array.isArray(answer) ? answer : [];
}

/**
 * A recommended group, with 0 or null for missing figures. It may be a single passenger. Without a
 * `batchId`, there is no group.
 */
export interface KnownBundle {
  batchId: string | null;
  expiresAt: string | null;
  passengerCount: number;
  recommendedSeats: number;
  seatsAvailable: number;
  seatsAfterAccept: number;
  totalDetourMinutes: number;
  maxPickupEtaMinutes: number | null;
  maxExistingDelayMinutes: number;
  destinationName: string | null;
  combinedPlan: boolean;
  onboardProtected: boolean;
  candidates: JourneyCandidate[];
}

export async function getKeltoJourneyBundle(unitId: string): Promise<KnownBundle> {
  const answer = await read<JourneyBundle | null>(unitPath(unitId, 'kelto-journey', 'bundle'));
  const sent: Partial<Extract<JourneyBundle, { batchId: string }>> = answer?.batchId ? answer : {};
  return {
    batchId: sent.batchId ?? null,
    expiresAt: sent.expiresAt ?? null,
    passengerCount: Number(sent.passengerCount ?? 0) || 0,
    recommendedSeats: Number(sent.recommendedSeats ?? 0) || 0,
    seatsAvailable: Number(sent.seatsAvailable ?? 0) || 0,
    seatsAfterAccept: Number(sent.seatsAfterAccept ?? 0) || 0,
    totalDetourMinutes: Number(sent.totalDetourMinutes ?? 0) || 0,
    maxPickupEtaMinutes: sent.maxPickupEtaMinutes == null ? null : Number(sent.maxPickupEtaMinutes),
    maxExistingDelayMinutes: Number(sent.maxExistingDelayMinutes ?? 0),
    destinationName: sent.destinationName ?? null,
    combinedPlan: Boolean(sent.combinedPlan),
    onboardProtected: Boolean(sent.onboardProtected),
    candidates: Array.isArray(sent.candidates) ? sent.candidates : [],
  };
}

export interface AcceptedBundle {
  acceptedCount?: number;
  skippedCount?: number;
  replanned?: boolean;
  journey?: KeltoJourney;
}

export function acceptKeltoJourneyBundle(
  unitId: string,
  batchId: string | null,
  requestIds: readonly string[] = [],
): Promise<AcceptedBundle> {
  takeByHand(requestIds);
  return settled<AcceptedBundle>(
    take(unitPath(unitId, 'kelto-journey', 'bundle', 'accept'), named(batchId)),
    async () => {
      const journey = await getActiveKeltoJourney(unitId);
      const acceptedCount = acceptedIn(journey, requestIds);
      const skippedCount = requestIds.length - acceptedCount;
      return journey && acceptedCount ? { acceptedCount, skippedCount, journey } : undefined;
    },
  );
}

/** With `reject`, the requests go to other drivers, and this one doesn't see them again. */
export const releaseKeltoJourneyBundle = (unitId: string, batchId: string | null, reject = false) =>
  insist(unitPath(unitId, 'kelto-journey', 'bundle', 'release'), {
    ...named(batchId),
    ...(reject && { reject }),
  });

export function acceptKeltoJourneyCandidate(unitId: string, requestId: string) {
  takeByHand([requestId]);
  return settled<KeltoJourney>(
    take(unitPath(unitId, 'kelto-candidates', requestId, 'accept')),
    journeyWhere(unitId, (journey) => acceptedIn(journey, [requestId]) > 0),
  );
}

export const rejectKeltoJourneyCandidate = (unitId: string, requestId: string) =>
  insist(unitPath(unitId, 'kelto-candidates', requestId, 'reject'));

/** How many of these requests were accepted into the journey. Cancelled ones don't count. */
function acceptedIn(journey: KeltoJourney | null, requestIds: readonly string[]): number {
  const accepted = (journey?.passengers ?? [])
    .filter(({ status, request }) =>
      ['ASSIGNED', 'BOARDED', 'DROPPED'].includes(codeOf(status ?? request?.status)),
    )
    .map(({ requestId, request }) => String(requestId ?? request?.id));
  return new Set(requestIds.map(String).filter((id) => accepted.includes(id))).size;
}

// Guidance towards another direction

export async function getKeltoRepositionGuidance(
  unitId: string,
): Promise<RepositionGuidance | null> {
  const answer = await read<Partial<RepositionGuidance> | null>(unitPath(unitId, 'kelto-guidance'));
  return answer?.originZone && answer.targetZone ? (answer as RepositionGuidance) : null;
}

export const acceptKeltoRepositionGuidance = (unitId: string, batchId?: string | null) =>
  insist(unitPath(unitId, 'kelto-guidance', 'accept'), named(batchId));

export const releaseKeltoRepositionGuidance = (unitId: string, batchId?: string | null) =>
  insist(unitPath(unitId, 'kelto-guidance', 'release'), named(batchId));

const named = (batchId: string | null | undefined) => (batchId ? { batchId } : {});

// Stops

export const arriveKeltoStop = (unitId: string, stopId: string) =>
  tell(unitPath(unitId, 'kelto-stops', stopId, 'arrive'));

export const completeKeltoStop = (unitId: string, stopId: string, outcome?: CashOutcome) =>
  tell(unitPath(unitId, 'kelto-stops', stopId, 'complete'), outcome);

/**
 * Sends this only once, because it is about money. The caller must read the journey again to find
 * out whether it worked.
 */
export const confirmKeltoStopPayment = (
  unitId: string,
  stopId: string,
  expectedTotalCents: number,
) =>
  tell(
    unitPath(unitId, 'kelto-stops', stopId, 'payment', 'confirm'),
    { expectedTotalCents },
    { once: true },
  );

export const markKeltoPassengerNoShow = (
  unitId: string,
  stopId: string,
  driverDidNotPickup = false,
) => tell(unitPath(unitId, 'kelto-stops', stopId, 'no-show'), { driverDidNotPickup });
