import type { Coordinates } from '@/domain/coordinates';
import type { DemoSession } from '@/domain/rides';

import {
  type DemoCourse,
  demoCourses,
  type DemoFleetState,
  demoSpeed,
  initialDemo,
} from './demoCourses';

/** The ways of a run's vehicles, which drive as the run says. */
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

/** Where the vehicles are. At the end of their way they begin anew. */
export function fleetStateAt(course: DemoCourse, moment: number, started: number): DemoFleetState {
  const seconds = Math.max(0, (moment - started) / 1000);
  const [first, second] = initialDemo(course, moment).offsets;
  const after = (offset: number, index: 0 | 1) =>
    (offset + (seconds * demoSpeed(course, index)) / 3.6) % course.length;
  return { offsets: [after(first, 0), after(second, 1)], stamp: moment };
}

/** Outlives the home, so that vehicles have driven on when the passenger comes back to it. */
const registry = { key: '', starts: new Map<string, number>() };

/** When a course was first driven in a run that doesn't tell its own start. */
export function firstDriven(key: string, { routeId, id }: DemoCourse, now: number): number {
  if (registry.key !== key) Object.assign(registry, { key, starts: new Map() });
  const course = `${routeId}:${id}`;
  const started = registry.starts.get(course) ?? now;
  registry.starts.set(course, started);
  return started;
}
