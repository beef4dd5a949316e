import type { HomeArrival, HomeUnit } from '@/passenger/maps/fleet';
import { freeSeats, isDemoUnit } from '@/passenger/maps/fleet';

import { isApproaching, isRecent } from '../state/boarding';
import { CHOICE_MS } from '../state/choices';
import type { HomeState } from '../state/homeState';

/** Minutes before its arrival at which a watched vehicle is announced. */
const WATCH_THRESHOLDS = [1, 3, 5];

/**
 * The threshold to announce now, if any. Each one is announced once, and only while the vehicle
 * comes nearer.
 */
export function nextWatchThreshold(minutes: number | null, last?: number): number | undefined {
  if (minutes === null || !(minutes >= 0)) return undefined;
  const threshold = WATCH_THRESHOLDS.find((each) => minutes <= each);
  return threshold !== undefined && (last === undefined || threshold < last)
    ? threshold
    : undefined;
}

type Coming = Pick<HomeArrival, 'canReceive' | 'seatsAvailable' | 'lastSeenAt' | 'etaMinutes'>;

/**
 * How many minutes away the vehicle is. Null if it can't take the passenger, or if the time is
 * unknown.
 */
export function watchEta(arrival: Coming | undefined, now: number): number | null {
  if (!arrival?.canReceive || arrival.seatsAvailable <= 0 || !isRecent(arrival, now)) return null;
  const { etaMinutes } = arrival;
  return etaMinutes !== null && etaMinutes >= 0 && Number.isFinite(etaMinutes) ? etaMinutes : null;
}

export interface VehicleWatch {
  unitId: string;
  journeyId: string;
  targetZoneId: string;
  userId: string;
  /** The id of the trial run. Empty for a real vehicle. */
  runId: string;
  since: number;
  /** The last threshold that was announced, in minutes. */
  lastThreshold?: number;
}

const runOf = ({ demo }: Pick<HomeState, 'demo'>, id: string) =>
  isDemoUnit({ id }) ? (demo?.session.runId ?? '') : '';

/** The zone to which the simulated vehicles of a direction go. */
export const demoZoneId = ({ id }: { id: string }) => `demo:published:${id}`;

/** The zone to which a vehicle must go to suit this passenger. */
export function watchZone({ demo, shown }: HomeState, unit: HomeUnit): string | undefined {
  if (!isDemoUnit(unit)) return shown.targetZoneId;
  const isOwnRun = demo?.session.scope !== 'PUBLIC' && shown.demoDirection;
  return isOwnRun ? demoZoneId(isOwnRun) : unit.targetZoneId;
}

export const newWatch = (
  home: HomeState,
  unit: HomeUnit,
  userId: string,
): VehicleWatch | undefined => {
  const targetZoneId = watchZone(home, unit);
  if (!targetZoneId || !unit.journeyId) return undefined;
  return {
    unitId: unit.id,
    journeyId: unit.journeyId,
    targetZoneId,
    userId,
    runId: runOf(home, unit.id),
    since: home.now,
  };
};

/** The watched vehicle, if it runs in the awaited direction, and how many minutes away it is. */
export function watched(home: HomeState, watch: VehicleWatch) {
  const unit = home.units.find(
    ({ id, targetZoneId }) => id === watch.unitId && targetZoneId === watch.targetZoneId,
  );
  if (!unit) return { unit, minutes: null };
  const arrival: Coming | undefined = isDemoUnit(unit)
    ? {
        etaMinutes: unit.demoMinutes ?? null,
        canReceive: unit.demoCanReceive === true,
        seatsAvailable: freeSeats(unit),
        lastSeenAt: unit.lastSeenAt,
      }
    : home.shown.approachArrivals.find(({ id }) => id === unit.id);
  return { unit, minutes: isApproaching(home, unit) ? watchEta(arrival, home.now) : null };
}

export const isWatchValid = (home: HomeState, watch: VehicleWatch, userId: string): boolean =>
  watch.userId === userId &&
  watch.runId === runOf(home, watch.unitId) &&
  home.now - watch.since < CHOICE_MS &&
  !home.ride;

export function watchNotice(unit: Pick<HomeUnit, 'code'>, minutes: number | null): string {
  const code = unit.code || 'KELTO';
  return minutes === 0
    ? `${code} · Cerca de tu acceso. Prepárate para solicitar.`
    : `${code} · Faltan aprox. ${minutes} min. Prepárate para solicitar.`;
}
