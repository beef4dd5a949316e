import { headingDegrees, lengthMeters, pointAlong } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';

/** The lines of both directions, which may use different streets. */
type Ways = readonly [there: readonly Point[], back: readonly Point[]];

export interface Course {
  way: 0 | 1;
  /** Metres from where this way begins. */
  alongMeters: number;
}

/** Moves on along the line, and turns round at its ends. */
export function advance(ways: Ways, { way, alongMeters }: Course, meters: number) {
  const [there, back] = [lengthMeters(ways[0]), lengthMeters(ways[1])];
  // The way there and back is treated as one loop, in which the phone only ever goes forward.
  const reached = (alongMeters + way * there + meters) % (there + back);
  const next: Course =
    reached <= there ? { way: 0, alongMeters: reached } : { way: 1, alongMeters: reached - there };
  return { course: next, ...placeAt(ways[next.way], next.alongMeters) };
}

function placeAt(line: readonly Point[], alongMeters: number) {
  const beside = (meters: number) => pointAlong(line, alongMeters + meters);
  return { point: beside(0), heading: headingDegrees(beside(-0.5), beside(0.5)) };
}

/** Goes back from the same place. */
export function turnRound(ways: Ways, { way, alongMeters }: Course): Course {
  const other = way === 0 ? 1 : 0;
  const share = alongMeters / lengthMeters(ways[way]);
  return { way: other, alongMeters: (1 - share) * lengthMeters(ways[other]) };
}
