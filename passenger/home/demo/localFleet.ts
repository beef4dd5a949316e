import type { Coordinates } from '@/domain/coordinates';
import type { DemoSession } from '@/domain/rides';

import {
  type DemoCourse,
  demoCourses,
  type DemoFleetState,
  demoSpeed,
  initialDemo,
} from './demoCourses';

/** The courses of a trial run, with its settings for the vehicles. */
export const coursesOf = (
  { route, speed, seats, comfort }: DemoSession,
  origin: Coordinates,
): DemoCourse[] =>
  demoCourses(route, origin).map((course) => ({
    ...course,
    demoSpeed: speed,
    demoSeats: seats,
    demoComfort: comfort,
  }));

/** Where the vehicles are at this moment. At the end of the course, they start again. */
export function fleetStateAt(course: DemoCourse, moment: number, started: number): DemoFleetState {
  const seconds = Math.max(0, (moment - started) / 1000);
  const [first, second] = initialDemo(course, moment).offsets;
  const after = (offset: number, index: 0 | 1) =>
    (offset + (seconds * demoSpeed(course, index)) / 3.6) % course.length;
  return { offsets: [after(first, 0), after(second, 1)], stamp: moment };
}

/**
 * Kept here and not in the home, so that the vehicles have driven on when the passenger comes back
 * to it.
 */
const registry = { key: '', starts: new Map<string, number>() };

/** When a course was first used, for a trial run that doesn't say when it started. */
export function firstDriven(key: string, { routeId, id }: DemoCourse, now: number): number {
  if (registry.key !== key) Object.assign(registry, { key, starts: new Map() });
  const course = `${routeId}:${id}`;
  const started = registry.starts.get(course) ?? now;
  registry.starts.set(course, started);
  return started;
}
