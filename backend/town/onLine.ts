import { nearestOnLine } from '@/domain/geometry';
import type { Point, PlaceOnLine } from '@/domain/geometry';

import type { TownDirection } from './trayectos';

type Line = readonly Point[];

const known = new WeakMap<Point, Map<Line, PlaceOnLine>>();

const places = new Map<string, Point>();
const MOST_PLACES = 20_000;

/**
 * Returns the same object for the same place, so that `placeOnLine` measures it only once. An open
 * home screen sends its place all the time.
 */
export function samePlace({ lat, lng }: Point): Point {
  const key = `${lat},${lng}`;
  const place = places.get(key) ?? { lat, lng };
  if (places.size >= MOST_PLACES) places.clear();
  places.set(key, place);
  return place;
}

/**
 * `nearestOnLine` with a cache, for points that never change, such as a position that was sent or a
 * place of a ride. Everybody who looks at the town asks for the same ones.
 */
export function placeOnLine(line: Line, point: Point): PlaceOnLine {
  const measured = known.get(point) ?? new Map<Line, PlaceOnLine>();
  const place = measured.get(line) ?? nearestOnLine(line, point);
  known.set(point, measured.set(line, place));
  return place;
}

const OFF_LINE_METERS = 45;

/** Whether a place is so far from the line that a vehicle has to leave the line for it. */
export const isOffLine = ({ offMeters }: PlaceOnLine): boolean => offMeters > OFF_LINE_METERS;

/** The shortest ride that anybody can ask for. */
export const SHORTEST_METERS = 100;

export const ENDS_HERE = 'Este sentido termina aquí. Elige el otro.';

/** Whether a place is at the last stop of the direction or beyond it, where nobody can get on. */
export const endsAt = ({ line, lengthMeters }: TownDirection, point: Point): boolean =>
  lengthMeters - placeOnLine(line, point).alongMeters < SHORTEST_METERS;
