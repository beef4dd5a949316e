import {
  distanceMeters,
  lengthMeters,
  nearestOnLine,
  passesOnLine,
  pointAlong,
  stretchOf,
} from '@/domain/geometry';
import type { Point } from '@/domain/geometry';

import { isOffLine } from './onLine';
import { townPace } from './townLife';
import type { TownLife } from './townLife';
import { ROADS } from './trayectos';
import type { TownDirection } from './trayectos';

/**
 * Routes through the town. The streets of the trayectos are its main roads. Away from these, people
 * drive or walk around the blocks. The map, navigation, ride plans and simulated vehicles all use
 * these functions, so that they agree.
 */

/** A part of a route, between two turns that are announced. */
export interface Stretch {
  line: Point[];
  meters: number;
  seconds: number;
}

export interface Way extends Omit<Stretch, 'line'> {
  stretches: Stretch[];
}

const ON_ROAD_METERS = 60;
const ON_PATH_METERS = 25;
const TURN_METERS = 25;
const WALKING_PACE = 4.8 / 3.6;
const BLOCKS_PACE = 25 / 3.6;

/** Rounds up, so that nobody is late because they trusted the minutes of a walk or detour. */
export const wholeMinutes = (seconds: number) => Math.ceil(seconds / 60);

export function walkingWay(from: Point, to: Point): Way {
  const blocks = wayOf(aroundBlocks(from, to, WALKING_PACE));
  const road = commonRoad(from, to, ON_PATH_METERS);
  const along = road && wayOf([alongRoad(road, WALKING_PACE)]);
  // A trayecto may go around a district and come back, but nobody walks that way.
  return along && along.meters <= 2 * blocks.meters ? along : blocks;
}

export function drivingWay(life: TownLife, from: Point, to: Point): Way {
  const road = commonRoad(from, to, ON_ROAD_METERS);
  if (!road) return quickestWay(life, from, to);
  const along = alongRoad(road, townPace(life));
  const foot = nearestOnLine(road.street.line, to);
  // Lead up to the door, because drivers are only guided along a way that ends at their stop.
  const aside = isOffLine(foot) ? aroundBlocks(foot.point, to, BLOCKS_PACE * life.speed) : [];
  return wayOf([along, ...aside]);
}

interface OnRoad {
  street: TownDirection;
  from: number;
  to: number;
}

const alongRoad = ({ street, from, to }: OnRoad, pace: number): Stretch =>
  stretchAt(stretchOf(street.line, from, to), pace);

function stretchAt(line: Point[], pace: number): Stretch {
  const meters = lengthMeters(line);
  return { line, meters, seconds: meters / pace };
}

function wayOf(stretches: Stretch[]): Way {
  const sum = (field: 'meters' | 'seconds') =>
    stretches.reduce((total, stretch) => total + stretch[field], 0);
  return { stretches, meters: sum('meters'), seconds: sum('seconds') };
}

/** The road on which both points lie, with their places along it. */
function commonRoad(a: Point, b: Point, withinMeters: number): OnRoad | undefined {
  const [nearest] = ROADS.map((street) => {
    const offs = [a, b].map((point) => nearestOnLine(street.line, point).offMeters);
    return { street, off: Math.max(...offs) };
  })
    .filter(({ off }) => off <= withinMeters)
    .toSorted((one, other) => one.off - other.off);
  return nearest && shortestPart(nearest.street, a, b);
}

/** A trayecto may come back along the same street, after a round that nobody needs to drive here. */
function shortestPart(street: TownDirection, a: Point, b: Point): OnRoad | undefined {
  const [starts, ends] = [a, b].map((point) => passesOnLine(street.line, point, ON_PATH_METERS));
  const meters = ({ from, to }: OnRoad) => Math.abs(to - from);
  return starts
    ?.flatMap(({ alongMeters: from }) =>
      (ends ?? []).map(({ alongMeters: to }) => ({ street, from, to })),
    )
    .toSorted((one, other) => meters(one) - meters(other))[0];
}

/**
 * A way over streets at right angles, with a single corner. Navigation often calculates the way
 * again from where somebody is by then. The corner must stay in its place, or they never reach it.
 */
function aroundBlocks(from: Point, to: Point, pace: number): Stretch[] {
  const corners = [from, { lat: from.lat, lng: to.lng }, to];
  const stretches = corners
    .slice(1)
    .map((corner, index) => stretchAt([corners[index] ?? from, corner], pace))
    .filter(({ meters }) => meters > 1);
  return stretches.length > 0 ? stretches : [stretchAt([from, to], pace)];
}

/** How long a vehicle takes for a short way beside the main roads. */
export const secondsAroundBlocks = (life: TownLife, from: Point, to: Point): number =>
  wayOf(aroundBlocks(from, to, BLOCKS_PACE * life.speed)).seconds;

/**
 * A point where vehicles can enter or leave the main roads: a crossing, or the door of any house in
 * the town.
 */
interface Junction {
  /** The door's place; null for a crossing, which lies on the roads themselves. */
  door: Point | null;
  /** Metres along each main road that can be reached from here. */
  along: Map<TownDirection, number>;
}

const CROSSINGS: Junction[] = ROADS.flatMap((one, index) =>
  ROADS.slice(index + 1).flatMap((other) => crossingsOf(one, other)),
);

function crossingsOf(one: TownDirection, other: TownDirection): Junction[] {
  const crossings: { junction: Junction; off: number }[] = [];
  let isNew = true;
  let step = 5;
  for (let meters = 0; meters <= one.lengthMeters; meters += step) {
    const point = pointAlong(one.line, meters);
    const { offMeters: off, alongMeters } = nearestOnLine(other.line, point);
    // The other road can't be near before this distance.
    step = Math.max(5, 5 * Math.floor((off - TURN_METERS) / 5));
    if (off <= TURN_METERS) {
      const last = crossings.at(-1);
      const along = new Map([
        [one, meters],
        [other, alongMeters],
      ]);
      const crossing = { junction: { door: null, along }, off };
      // Two roads that run side by side for a while have one crossing there, where they are
      // closest.
      if (isNew || !last) crossings.push(crossing);
      else if (off < last.off) Object.assign(last, crossing);
    }
    isNew = off > TURN_METERS;
  }
  return crossings.map(({ junction }) => junction);
}

const doorAt = (point: Point): Junction => ({
  door: point,
  along: new Map(ROADS.map((street) => [street, nearestOnLine(street.line, point).alongMeters])),
});

/** The quickest way over the crossings of the main roads. */
export function quickestWay(life: TownLife, from: Point, to: Point): Way {
  const [start, end] = [doorAt(from), doorAt(to)];
  const open = new Map<Junction, Way>([[start, wayOf([])]]);
  const left = new Set([end, ...CROSSINGS]);
  const straight = wayOf(aroundBlocks(from, to, BLOCKS_PACE * life.speed));
  open.set(end, straight);

  for (;;) {
    const [here, way] = [...open].reduce((a, b) => (b[1].seconds < a[1].seconds ? b : a));
    if (here === end) return way;
    open.delete(here);
    left.delete(here);
    for (const next of left) {
      for (const street of next.along.keys()) {
        if (!here.along.has(street)) continue;
        const further = wayOf([...way.stretches, ...byRoad(life, street, here, next)]);
        // A way through one more crossing must be clearly quicker, since rounding errors alone
        // would add useless crossings.
        const known = open.get(next)?.seconds ?? Infinity;
        if (further.seconds < known - 0.1) open.set(next, further);
      }
    }
  }
}

/**
 * The way from one door around the blocks to the main road, along it, and around the blocks to the
 * other door.
 */
function byRoad(life: TownLife, street: TownDirection, a: Junction, b: Junction): Stretch[] {
  const from = a.along.get(street) ?? 0;
  const to = b.along.get(street) ?? 0;
  const reach = (start: Point | null, end: Point | null) =>
    start && end && distanceMeters(start, end) > 1
      ? aroundBlocks(start, end, BLOCKS_PACE * life.speed)
      : [];
  return [
    ...reach(a.door, pointAlong(street.line, from)),
    alongRoad({ street, from, to }, townPace(life)),
    ...reach(pointAlong(street.line, to), b.door),
  ];
}
