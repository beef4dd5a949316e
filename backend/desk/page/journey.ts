import { between, distanceMeters, lengthMeters } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';

export interface Course {
  /** Metres from the beginning of the line. */
  alongMeters: number;
  /** 1 towards the line's end, -1 back to its beginning. */
  direction: 1 | -1;
}

/** Goes on along the line, and turns round where it ends. */
export function advance(
  line: readonly Point[],
  { alongMeters, direction }: Course,
  meters: number,
) {
  const length = lengthMeters(line);
  // Both ways laid one behind the other make a round that only ever goes forward.
  const from = direction === 1 ? alongMeters : 2 * length - alongMeters;
  const reached = (from + meters) % (2 * length);
  const next: Course =
    reached <= length
      ? { alongMeters: reached, direction: 1 }
      : { alongMeters: 2 * length - reached, direction: -1 };
  return { course: next, ...placeAt(line, next) };
}

function placeAt(line: readonly Point[], { alongMeters, direction }: Course) {
  let rest = alongMeters;
  for (let index = 1; index < line.length; index += 1) {
    const [from, to] = [line[index - 1] as Point, line[index] as Point];
    const length = distanceMeters(from, to);
    if (rest <= length || index === line.length - 1) {
      const ends: [Point, Point] = direction === 1 ? [from, to] : [to, from];
      return { point: between(from, to, Math.min(1, rest / length)), heading: bearing(...ends) };
    }
    rest -= length;
  }
  throw new Error('A line has at least two points.');
}

/** Degrees from north. */
function bearing(from: Point, to: Point): number {
  const east = (to.lng - from.lng) * Math.cos((from.lat * Math.PI) / 180);
  const degrees = (Math.atan2(east, to.lat - from.lat) * 180) / Math.PI;
  return (degrees + 360) % 360;
}
