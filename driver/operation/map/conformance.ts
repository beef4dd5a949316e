import type { Point } from '@/domain/geometry';
import type { NavigationPlan } from '@/domain/journeys';

/**
 * A unit is guided only along its authorised line, or within the circle that the service allows for
 * leaving the line and returning to it. The navigator plans its own route, so it is checked here.
 */

/** A plan with a place to drive to. */
export type Leg = Extract<NavigationPlan, { id: string }>;

const METERS_PER_DEGREE = 111_320;
const RADIANS = Math.PI / 180;
const END_METERS = 45;
const NEAR_METERS = 65;
const LINE_METERS = 35;
const STEP_METERS = 15;
const MOST_STEPS = 2000;
const MOST_SAMPLES = 10_000;
const BACKWARDS_METERS = 30;
const AHEAD_METERS = 80;
const WAYPOINT_METERS = 30;

export function isPoint(point: Point | null | undefined): point is Point {
  if (!point) return false;
  const { lat, lng } = point;
  return (
    Number.isFinite(lat) && Number.isFinite(lng) && Math.abs(lat) <= 90 && Math.abs(lng) <= 180
  );
}

const isLine = (line: unknown): line is Point[] =>
  Array.isArray(line) && line.length >= 2 && line.every(isPoint);

export const meters = (a: Point, b: Point) =>
  Math.hypot(
    (b.lat - a.lat) * METERS_PER_DEGREE,
    (b.lng - a.lng) * METERS_PER_DEGREE * Math.cos(((a.lat + b.lat) / 2) * RADIANS),
  );

const lengthOf = (line: readonly Point[]) =>
  line.slice(1).reduce((sum, point, index) => sum + meters(line[index] ?? point, point), 0);

/** How far the point is from the line, and how far along it. */
export function projection(point: Point, line: readonly Point[]) {
  const scale = METERS_PER_DEGREE * Math.cos(point.lat * RADIANS);
  let best = { distance: Infinity, along: 0 };
  let behind = 0;
  for (let index = 1; index < line.length; index += 1) {
    const [a, b] = [line[index - 1] as Point, line[index] as Point];
    const [x, y] = [(b.lng - a.lng) * scale, (b.lat - a.lat) * METERS_PER_DEGREE];
    const [px, py] = [(point.lng - a.lng) * scale, (point.lat - a.lat) * METERS_PER_DEGREE];
    const squared = x * x + y * y;
    const share = squared && Math.min(1, Math.max(0, (px * x + py * y) / squared));
    const distance = Math.hypot(px - share * x, py - share * y);
    const length = meters(a, b);
    if (distance < best.distance) best = { distance, along: behind + length * share };
    behind += length;
  }
  return best;
}

/** The line with a point at least every 15 m; empty when that would be too many. */
export function sampled(line: readonly Point[]): Point[] {
  const samples = line.slice(0, 1);
  for (let index = 1; index < line.length; index += 1) {
    const [a, b] = [line[index - 1] as Point, line[index] as Point];
    const steps = Math.max(1, Math.ceil(meters(a, b) / STEP_METERS));
    if (steps > MOST_STEPS || samples.length + steps > MOST_SAMPLES) return [];
    for (let step = 1; step <= steps; step += 1) {
      const share = step / steps;
      samples.push({
        lat: a.lat + (b.lat - a.lat) * share,
        lng: a.lng + (b.lng - a.lng) * share,
      });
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
  if (meters(route.at(-1) as Point, plan.position) > END_METERS) return false;
  if (projection(live, route).distance > NEAR_METERS) return false;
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
    lengthOf(route) <= maxMeters &&
    samples.every((sample) => meters(sample, anchor) <= maxMeters)
  );
}

function followsLine(
  expected: readonly Point[],
  route: readonly Point[],
  samples: readonly Point[],
  live: Point,
): boolean {
  if (!isLine(expected)) return false;
  const length = lengthOf(expected);
  const start = projection(route[0] as Point, expected);
  if (start.distance > NEAR_METERS) return false;
  if (start.along - projection(live, expected).along > AHEAD_METERS) return false;

  let furthest = start.along;
  for (const sample of samples) {
    const { distance, along } = projection(sample, expected);
    if (distance > LINE_METERS || along < furthest - BACKWARDS_METERS) return false;
    furthest = Math.max(furthest, along);
  }
  if (furthest < length - END_METERS) return false;
  if (lengthOf(route) > Math.max(100, (length - start.along) * 1.25 + 65)) return false;
  return leavesNothingOut(expected, route, start.along + STEP_METERS);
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
      along += meters(samples[index - 1] ?? sample, sample);
      return along < fromMeters || projection(sample, route).distance <= LINE_METERS;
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
    meters(waypoint, plan.position) <= WAYPOINT_METERS &&
    meters(live, plan.position) <= NEAR_METERS
  );
}
