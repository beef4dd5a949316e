import { keepLast } from '@/core/tools/keepLast';
import { decodePoints, distanceMeters, encodePolyline, nearestOnLine } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';
import { codeOf } from '@/domain/tripPayment';
import { hasCommitments } from '@/driver/journey/figures';
import type { OperationJourney } from '@/driver/journey/readJourney';

import type { OperationFix, OperationState } from './state';

/** What the driver may do and what the screen shows, depending on the phone's position. */

type Of<Keys extends keyof OperationState> = Pick<OperationState, Keys>;

const FRESH_MS = 45_000;
const TRUSTED_METERS = 65;
export const STANDING_KMH = 5;
const SLOWEST_KMH = 18;
const OFF_ROUTE_METERS = 550;
/** How long the service's minutes count. Even with a slow connection, new ones come sooner. */
const TOLD_MS = 60_000;

const isRecent = ({ capturedAt }: OperationFix, nowMs: number) =>
  nowMs - Date.parse(capturedAt) < FRESH_MS;

export const isFreshFix = (fix: OperationFix | null, nowMs: number): boolean =>
  fix?.accuracy !== undefined && fix.accuracy <= TRUSTED_METERS && isRecent(fix, nowMs);

const kmhOf = (speed: number) => Math.max(0, Math.round(speed * 3.6));

export const speedKmh = ({ fix, operation }: Of<'fix' | 'operation'>) =>
  kmhOf(fix?.speed ?? operation?.unit.speed ?? 0);

/** Takes a speed in metres per second. */
export const isStandingSpeed = (speed: number) => kmhOf(speed) <= STANDING_KMH;

export const isMoving = (state: Of<'fix' | 'operation'>) => speedKmh(state) > STANDING_KMH;

/**
 * Whether the unit stands still, with an accurate and recent position, a connection, and no action
 * running. Only then do messages about passengers open by themselves.
 */
export const canAct = (state: Of<'fix' | 'operation' | 'nowMs' | 'online' | 'busy'>) =>
  isFreshFix(state.fix, state.nowMs) &&
  state.fix?.speed !== undefined &&
  speedKmh(state) <= STANDING_KMH &&
  state.online &&
  !state.busy;

export const STAND_FIRST = 'Detente en un lugar seguro';

/**
 * Why the driver can't deal with cash or drop-offs now, or null. The text continues with "para …".
 * The unit must stand still. Its position must be recent, but may be inaccurate.
 */
export function hindranceOf({ fix, nowMs, online }: Of<'fix' | 'nowMs' | 'online'>): string | null {
  if (!online) return 'Necesitas conexión';
  if (!fix || fix.speed === undefined || !isRecent(fix, nowMs)) return 'Espera la señal GPS';
  return isStandingSpeed(fix.speed) ? null : STAND_FIRST;
}

export const canSettle = (state: Of<'fix' | 'nowMs' | 'online' | 'busy'>) =>
  !state.busy && hindranceOf(state) === null;

/** The unit's position from the phone, or else the last one that the service received. */
export function displayPosition({ fix, operation }: Of<'fix' | 'operation'>): Point | null {
  if (fix) return fix;
  const { lat, lng } = operation?.unit ?? {};
  return lat != null && lng != null ? { lat, lng } : null;
}

export function nextStopMeters(state: Of<'fix' | 'operation' | 'journey'>): number | null {
  const stop = state.journey?.nextStop;
  const position = displayPosition(state);
  return stop && position ? Math.round(distanceMeters(position, stop)) : null;
}

export type Proximity = 'EN EL PUNTO' | 'MUY CERCA' | 'EN CAMINO';

export function proximityOf(meters: number | null): Proximity | null {
  if (meters === null) return null;
  if (meters <= 150) return 'EN EL PUNTO';
  return meters <= 500 ? 'MUY CERCA' : 'EN CAMINO';
}

export const minutesTo = (meters: number | null, kmh: number) =>
  meters === null
    ? null
    : Math.max(1, Math.ceil((meters / 1000 / Math.max(SLOWEST_KMH, kmh)) * 60));

/**
 * The minutes to the next stop, as the service tells its passenger. If its last answer is old, they
 * are estimated from the unit's position and speed: in a dead zone, a phone may still report that it
 * is online.
 */
export function minutesToNextStop(
  state: Of<'fix' | 'operation' | 'journey' | 'readAt' | 'nowMs'>,
): number | null {
  const meters = nextStopMeters(state);
  const isNew = state.nowMs - state.readAt < TOLD_MS;
  const told = isNew ? state.journey?.nextStop?.etaMinutes : undefined;
  if (meters === null || told === undefined) return minutesTo(meters, speedKmh(state));
  return Math.max(1, told);
}

/**
 * The points of a polyline, or none if it is damaged, since half a route would mislead the driver.
 */
const wholeLine = (text: string | null | undefined): Point[] => {
  const line = decodePoints(text ?? '');
  return encodePolyline(line) === text ? line : [];
};

const officialLine = keepLast((ofJourney?: string | null, ofRoute?: string) =>
  wholeLine(ofJourney ?? ofRoute),
);
export const corridorPoints = ({ journey, operation }: Of<'journey' | 'operation'>) =>
  officialLine(journey?.officialRoutePolyline, operation?.unit.route?.polyline);

const SAME_DEGREES = 0.000001;
const isSame = (a: Point | undefined, b: Point) =>
  a !== undefined &&
  Math.abs(a.lat - b.lat) <= SAME_DEGREES &&
  Math.abs(a.lng - b.lng) <= SAME_DEGREES;

const plannedLine = keepLast((segments: OperationJourney['plannedSegments'] | undefined) => {
  const line: Point[] = [];
  for (const { polyline } of segments ?? []) {
    const [first, ...rest] = wholeLine(polyline);
    if (first && !isSame(line.at(-1), first)) line.push(first);
    line.push(...rest);
  }
  return line;
});

/** The line that the unit should follow: the planned route or, without one, the official line. */
export function routePoints(state: Of<'journey' | 'operation'>): readonly Point[] {
  const planned = plannedLine(state.journey?.plannedSegments);
  return planned.length >= 2 ? planned : corridorPoints(state);
}

const isFarFrom = keepLast((fix: OperationFix, line: readonly Point[]) => {
  const { offMeters } = nearestOnLine(line, fix);
  // Under a roof, a phone's position may be a kilometre off.
  const limit = Math.max(OFF_ROUTE_METERS, fix.accuracy ?? 0);
  return Number.isFinite(offMeters) && offMeters > limit;
});

export function isOffRoute(state: Of<'fix' | 'journey' | 'operation'>): boolean {
  const kind = state.journey?.navigationPlan?.kind;
  if (!state.fix || kind === 'BRANCH' || kind === 'REJOIN') return false;
  const line = routePoints(state);
  return line.length >= 2 && isFarFrom(state.fix, line);
}

/**
 * Whether the unit has reached the end of its direction with no passengers or stops left, so that
 * the driver can choose the direction back.
 */
export function hasReachedDirectionEnd(state: OperationState): boolean {
  const { fix, nowMs, operation, sheet, journey } = state;
  if (!fix || !isFreshFix(fix, nowMs) || operation?.gps?.healthy !== true) return false;
  const { centerLat, centerLng, radiusMeters } = journey?.workZone ?? {};
  if (sheet === 'direction' || hasCommitments(state)) return false;
  if (!Number.isFinite(centerLat) || !Number.isFinite(centerLng)) return false;
  const end = { lat: Number(centerLat), lng: Number(centerLng) };
  return distanceMeters(fix, end) <= Math.min(550, Math.max(200, radiusMeters || 350));
}

/** Whether the map is guiding the driver. Its banner then covers the top of the map. */
export const isGuided = ({ journey }: Of<'journey'>) =>
  journey?.navigationPlan?.kind === 'REJOIN' ||
  (journey?.stops ?? []).some(
    ({ flexibleDropoff, status, lat, lng }) =>
      !flexibleDropoff &&
      ['', 'PENDING', 'ARRIVED'].includes(codeOf(status)) &&
      Number.isFinite(lat) &&
      Number.isFinite(lng),
  );
