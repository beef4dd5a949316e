import { nearestOnLine } from '@/domain/geometry';
import type { Point, PlaceOnLine } from '@/domain/geometry';

type Line = readonly Point[];

const known = new WeakMap<Point, Map<Line, PlaceOnLine>>();

/**
 * `nearestOnLine` for what never changes: a position that was sent, a place of a ride. Everybody who looks
 * at the town asks for the same ones, so each is measured once.
 */
export function placeOnLine(line: Line, point: Point): PlaceOnLine {
  const places = known.get(point) ?? new Map<Line, PlaceOnLine>();
  const place = places.get(line) ?? nearestOnLine(line, point);
  known.set(point, places.set(line, place));
  return place;
}
