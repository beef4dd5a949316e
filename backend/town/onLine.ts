import { lengthMeters, nearestOnLine, passesOnLine } from '@/domain/geometry';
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

/** A line may pass a place twice. `along` tells which time is meant, in metres along the line. */
export interface OnLine extends Point {
  along?: number;
}

export const withAlong = <Place extends Point>(place: Place, along: number): Place & OnLine => ({
  ...place,
  along,
});

/**
 * Where a line passes a point. This has a cache, for points that never change, such as a position
 * that was sent or a place of a ride. Everybody who looks at the town asks for the same ones.
 */
export function placeOnLine(line: Line, point: OnLine): PlaceOnLine {
  const measured = known.get(point) ?? new Map<Line, PlaceOnLine>();
  const place = measured.get(line) ?? measure(line, point);
  known.set(point, measured.set(line, place));
  return place;
}

function measure(line: Line, point: OnLine): PlaceOnLine {
  // A line may also have passed its last stop before.
  const along = point === line.at(-1) ? lengthMeters(line) : point.along;
  if (along === undefined) return nearestOnLine(line, point);
  return closestTo(along, passesOnLine(line, point, BESIDE_METERS));
}

/** Even a precise position may be this much nearer to another street of the line. */
const BESIDE_METERS = 60;

const closestTo = (along: number, passes: readonly [PlaceOnLine, ...PlaceOnLine[]]): PlaceOnLine =>
  passes.reduce((a, b) =>
    Math.abs(b.alongMeters - along) < Math.abs(a.alongMeters - along) ? b : a,
  );

/** Where the line first passes a point after a distance from its beginning, or else the nearest place. */
export const nextPass = (line: Line, point: Point, fromMeters: number): PlaceOnLine =>
  passesOnLine(line, point, BESIDE_METERS).find(({ alongMeters }) => alongMeters >= fromMeters) ??
  nearestOnLine(line, point);

const boardingPlaces = new WeakMap<PlaceOnLine, readonly number[]>();

/**
 * How far a vehicle drives along its line until it passes somebody who may get on each time that the
 * line passes them. `from` is how far it has come. Negative if it has passed them for the last time,
 * or so recently that it may still stop for them.
 */
export function metersUntil(line: Line, from: number, point: OnLine): number {
  const nearest = placeOnLine(line, point);
  const { alongMeters } = nearest;
  if (point.along !== undefined || point === line.at(-1)) return alongMeters - from;
  const places = boardingPlaces.get(nearest) ?? boardingPlacesAt(line, nearest);
  boardingPlaces.set(nearest, places);
  const next = places.find((along) => along >= from - BACK_METERS) ?? places.at(-1);
  return (next ?? alongMeters) - from;
}

/** In metres along the line. Nobody gets on at the last stop, even if the line began there, too. */
function boardingPlacesAt(line: Line, { point, alongMeters }: PlaceOnLine): number[] {
  const others = passesOnLine(line, point, OFF_LINE_METERS)
    .map((pass) => pass.alongMeters)
    // In a sharp bend, the line passes the place twice without having left it.
    .filter((along) => Math.abs(along - alongMeters) > BACK_METERS);
  if (others.length === 0) return [alongMeters];
  const last = lengthMeters(line) - SHORTEST_METERS;
  return [alongMeters, ...others].filter((along) => along <= last).sort((a, b) => a - b);
}

/**
 * Where a passenger gets on and off, for the shortest ride if the line uses a street twice. Undefined
 * if it doesn't pass both places in this order.
 */
export const tripOnLine = (line: Line, from: Point, to: Point) =>
  passesOnLine(line, from, BESIDE_METERS)
    .map((pickup) => ({
      pickup,
      dropoff: nextPass(line, to, pickup.alongMeters + SHORTEST_METERS),
    }))
    .filter((trip) => metersOf(trip) >= SHORTEST_METERS)
    .toSorted((a, b) => metersOf(a) - metersOf(b))[0];

const metersOf = ({ pickup, dropoff }: Record<'pickup' | 'dropoff', PlaceOnLine>) =>
  dropoff.alongMeters - pickup.alongMeters;

/**
 * Further than a vehicle drives back where it turns. One that seems to have come back further uses
 * the same street again, later on its line.
 */
export const BACK_METERS = 400;

interface Course {
  direction: Way;
  back: Way | undefined;
  /** How far the vehicle had come, and how many metres it has moved since. */
  reached: number;
  moved: number;
}

type Way = Pick<TownDirection, 'line' | 'lengthMeters'>;

/**
 * Notes where a vehicle is on its line, for `placeOnLine`. If the line uses a street twice, that
 * depends on how far the vehicle has come. Returns how far that is now.
 */
export function followOnLine(
  fix: Point & { accuracy: number | null },
  { direction, back, reached, moved }: Course,
): number {
  const slackMeters = Math.max(BESIDE_METERS, fix.accuracy ?? 0);
  const passes = passesOnLine(direction.line, fix, slackMeters);
  const [next, ...others] = passes.filter(
    ({ alongMeters }) => alongMeters >= reached - BACK_METERS,
  );
  const place = next ? closestTo(reached + moved, [next, ...others]) : passes[0];
  const measured = new Map([[direction.line, place]]);
  if (back) {
    // Where the vehicle would be if it turned here.
    const turned = (1 - place.alongMeters / direction.lengthMeters) * back.lengthMeters;
    measured.set(back.line, closestTo(turned, passesOnLine(back.line, fix, slackMeters)));
  }
  known.set(fix, measured);
  if (isOffLine(place)) return reached;
  return next ? Math.max(reached, place.alongMeters) : place.alongMeters;
}

const OFF_LINE_METERS = 45;

/** Whether a place is so far from the line that a vehicle has to leave the line for it. */
export const isOffLine = ({ offMeters }: PlaceOnLine): boolean => offMeters > OFF_LINE_METERS;

/** The shortest ride that anybody can ask for. */
export const SHORTEST_METERS = 100;

export const ENDS_HERE = 'Este sentido termina aquí. Elige el otro.';

/** Whether a place is at the last stop of the direction or beyond it, where nobody can get on. */
export const endsAt = ({ line, lengthMeters }: Way, point: Point): boolean =>
  lengthMeters - metersUntil(line, 0, point) < SHORTEST_METERS;
