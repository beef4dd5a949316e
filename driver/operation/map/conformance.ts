import { isOnEarth, placeOf } from '@/domain/coordinates';
import {
  between,
  distanceMeters,
  lengthMeters,
  nearestOnLine,
  type Point,
} from '@/domain/geometry';
import type { NavigationPlan } from '@/domain/journeys';

/**
 * A unit is guided only along its authorised line, or within the circle that the service allows for
 * leaving the line and returning to it. The navigator plans its own route, so it is checked here.
 */

/** A plan with a place to drive to. */
export type Leg = Extract<NavigationPlan, { id: string }>;

const END_METERS = 45;
const NEAR_METERS = 65;
const LINE_METERS = 35;
const STEP_METERS = 15;
const MOST_STEPS = 2000;
const MOST_SAMPLES = 10_000;
const BACKWARDS_METERS = 30;
const AHEAD_METERS = 80;
const WAYPOINT_METERS = 30;

const isPoint = (point: Point | null | undefined): point is Point =>
  point != null && isOnEarth(placeOf(point));

const isLine = (line: unknown): line is Point[] =>
  Array.isArray(line) && line.length >= 2 && line.every(isPoint);

/** The line with a point at least every 15 m; empty when that would be too many. */
export function sampled(line: readonly Point[]): Point[] {
  const samples = line.slice(0, 1);
  for (let index = 1; index < line.length; index += 1) {
    const [a, b] = [line[index - 1] as Point, line[index] as Point];
    const steps = Math.max(1, Math.ceil(distanceMeters(a, b) / STEP_METERS));
    if (steps > MOST_STEPS || samples.length + steps > MOST_SAMPLES) return [];
    for (let step = 1; step <= steps; step += 1) {
      samples.push(between(a, b, step / steps));
    }
  }
  return samples;
}

export function routeConforms(
  plan: Leg,
  route: readonly Point[] | null | undefined,
  live: Point | null | undefined,
): boolean {
  if (!isPoint(plan.position) || !isLine(route) || !isPoint(live)) return false;
  if (distanceMeters(route.at(-1) as Point, plan.position) > END_METERS) return false;
  if (nearestOnLine(route, live).offMeters > NEAR_METERS) return false;
  const samples = sampled(route);
  if (samples.length === 0) return false;
  return 'anchor' in plan
    ? staysInCircle(plan, route, samples)
    : followsLine(plan.expected, route, samples, live);
}

function staysInCircle(
  { anchor, maxMeters }: Extract<Leg, { anchor: Point }>,
  route: readonly Point[],
  samples: readonly Point[],
): boolean {
  return (
    isPoint(anchor) &&
    Number.isFinite(maxMeters) &&
    maxMeters > 0 &&
    lengthMeters(route) <= maxMeters &&
    samples.every((sample) => distanceMeters(sample, anchor) <= maxMeters)
  );
}

function followsLine(
  expected: readonly Point[],
  route: readonly Point[],
  samples: readonly Point[],
  live: Point,
): boolean {
  if (!isLine(expected)) return false;
  const length = lengthMeters(expected);
  const start = nearestOnLine(expected, route[0] as Point);
  if (start.offMeters > NEAR_METERS) return false;
  if (start.alongMeters - nearestOnLine(expected, live).alongMeters > AHEAD_METERS) return false;

  let furthest = start.alongMeters;
  for (const sample of samples) {
    const { offMeters, alongMeters } = nearestOnLine(expected, sample);
    if (offMeters > LINE_METERS || alongMeters < furthest - BACKWARDS_METERS) return false;
    furthest = Math.max(furthest, alongMeters);
  }
  if (furthest < length - END_METERS) return false;
  if (lengthMeters(route) > Math.max(100, (length - start.alongMeters) * 1.25 + 65)) return false;
  return leavesNothingOut(expected, route, start.alongMeters + STEP_METERS);
}

/**
 * Whether the route covers the whole line. A short cut across a loop stays near the line, but parts
 * of the line aren't near the short cut.
 */
function leavesNothingOut(
  expected: readonly Point[],
  route: readonly Point[],
  fromMeters: number,
): boolean {
  const samples = sampled(expected);
  let along = 0;
  return (
    samples.length > 0 &&
    samples.every((sample, index) => {
      along += distanceMeters(samples[index - 1] ?? sample, sample);
      return along < fromMeters || nearestOnLine(route, sample).offMeters <= LINE_METERS;
    })
  );
}

/** An arrival that the navigator reports counts only if the vehicle is really there. */
export function realStopArrival(
  plan: Leg,
  waypoint: Point | null | undefined,
  live: Point | null | undefined,
): boolean {
  return (
    Boolean(plan.stopId) &&
    isPoint(plan.position) &&
    isPoint(live) &&
    isPoint(waypoint) &&
    distanceMeters(waypoint, plan.position) <= WAYPOINT_METERS &&
    distanceMeters(live, plan.position) <= NEAR_METERS
  );
}
