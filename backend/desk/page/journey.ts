import { headingDegrees, lengthMeters, pointAlong } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';

export interface Course {
  /** Metres from the beginning of the line. */
  alongMeters: number;
  /** 1 towards the line's end, -1 back to its beginning. */
  direction: 1 | -1;
}

/** Moves on along the line, and turns round at its ends. */
export function advance(
  line: readonly Point[],
  { alongMeters, direction }: Course,
  meters: number,
) {
  const length = lengthMeters(line);
  // The way there and back is treated as one loop, in which the phone only ever goes forward.
  const from = direction === 1 ? alongMeters : 2 * length - alongMeters;
  const reached = (from + meters) % (2 * length);
  const next: Course =
    reached <= length
      ? { alongMeters: reached, direction: 1 }
      : { alongMeters: 2 * length - reached, direction: -1 };
  return { course: next, ...placeAt(line, next) };
}

function placeAt(line: readonly Point[], { alongMeters, direction }: Course) {
  const beside = (meters: number) => pointAlong(line, alongMeters + direction * meters);
  return { point: beside(0), heading: headingDegrees(beside(-0.5), beside(0.5)) };
}
