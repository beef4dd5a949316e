import type { DriverActivity } from '@/domain/drivers';
import { DAY_MS, dayStart, scheduleDay } from '@/domain/venezuelaTime';

import type { World } from '../world';
import { motionStats, newMotion } from './motion';
import type { Motion } from './motion';
import type { PastDay, Unit, Workday } from './unit';
import { activeMsOfDay } from './workedTime';

const PERIOD_DAYS = 30;
/** A driver who hasn't worked for this long isn't expected back soon. */
const LATELY_MS = 14 * DAY_MS;
const WEEKDAYS = ['Dom', 'Lun', 'Mar', 'Mié', 'Jue', 'Vie', 'Sáb'];
const minutes = (ms: number) => Math.round(ms / 60_000);

/** Oldest first. */
export const pastDaysOf = (world: World, { id }: Unit): PastDay[] =>
  world.pastDaysOfUnit(id).toSorted((a, b) => a.startedAt - b.startedAt);

/** Whether somebody works on a trayecto, even if nobody is there at this hour. */
export function isServed(world: World, routeId: string): boolean {
  const since = world.clock.now() - LATELY_MS;
  // Some drivers stop working without ending their workday.
  const isForgotten = ({ silences }: Workday) =>
    silences.some(({ from, until }) => until === null && from < since);
  return world.unitsOnRoute(routeId).some(
    ({ id, workday }) =>
      (workday !== null && !isForgotten(workday)) ||
      world.vehicles.has(id) ||
      // The last change of a past workday is its end.
      world.pastDaysOfUnit(id).some(({ changedAt }) => changedAt >= since),
  );
}

/** How much a driver has worked in this period, including the current workday. */
export function activityOf(world: World, driverId: string): DriverActivity {
  const now = world.clock.now();
  const from = dayStart(now, PERIOD_DAYS - 1);
  const workdays = world.unitsOfDriver(driverId).flatMap((unit): Workday[] => [
    // A workday may have begun before this period, because some drivers don't end theirs for weeks.
    // The last change of a past workday is its end.
    ...pastDaysOf(world, unit).filter(({ changedAt }) => changedAt >= from),
    ...(unit.workday ? [unit.workday] : []),
  ]);
  const worked = new Map<string, number>();
  for (const workday of workdays) {
    for (const [day, ms] of Object.entries(activeMsOfDay(workday, now))) {
      if (day < scheduleDay(from)) continue;
      worked.set(day, (worked.get(day) ?? 0) + ms);
    }
  }
  const workedMs = [...worked.values()].reduce((sum, ms) => sum + ms, 0);
  const motion = workdays.reduce((sum, day) => together(sum, day.motion), newMotion());

  return {
    periodDays: PERIOD_DAYS,
    sessions: workdays.length,
    activeMinutes: minutes(workedMs),
    distanceKm: Math.round(motion.totalMeters / 100) / 10,
    daysWorked: worked.size,
    averageMinutes: minutes(workedMs / (workdays.length || 1)),
    weekly: [6, 5, 4, 3, 2, 1, 0].map((daysAgo) => {
      const date = scheduleDay(now - daysAgo * DAY_MS);
      return {
        date,
        label: WEEKDAYS[new Date(date).getUTCDay()] ?? '',
        minutes: minutes(worked.get(date) ?? 0),
      };
    }),
    keltoMotion: motionStats(motion),
  };
}

const together = (a: Motion, b: Motion): Motion => ({
  trustedSamples: a.trustedSamples + b.trustedSamples,
  trackingSince: a.trackingSince ?? b.trackingSince,
  totalMeters: a.totalMeters + b.totalMeters,
  routeMeters: a.routeMeters + b.routeMeters,
  detourMeters: a.detourMeters + b.detourMeters,
  offRouteMeters: a.offRouteMeters + b.offRouteMeters,
  unclassifiedMeters: a.unclassifiedMeters + b.unclassifiedMeters,
  legs: a.legs + b.legs,
  lastEnd: null,
});
