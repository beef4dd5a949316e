import { type Coordinates, isOnEarth, metersBetween, pointOf } from '@/domain/coordinates';
import type { PublishedRoute, TrackedUnit } from '@/domain/corridors';
import { headingDegrees } from '@/domain/geometry';
import type { Comfort, Direction } from '@/domain/values';
import { decodeRoutePolyline } from '@/passenger/maps/routePolylines';
import { publishedDirections } from '@/passenger/trayectos/timeline/directions';

import { directionPlaceName } from '../state/routeDetails';

/** A line on which two simulated vehicles drive, with its distances. */
export interface DemoCourse {
  id: string;
  label: string;
  routeId: string;
  routeCode: string;
  path: Coordinates[];
  /** Metres along the path to each of its points. */
  offsets: number[];
  length: number;
  direction: Direction;
  /** Its vehicles are numbered from `slot` + 1. */
  slot: 0 | 2;
  /** The trial run's settings for its vehicles. The speed is in km/h. */
  demoSpeed?: number;
  demoSeats?: number;
  demoComfort?: Comfort;
}

/** Where the two vehicles of a course are at one moment. */
export interface DemoFleetState {
  offsets: [number, number];
  stamp: number;
}

const SHORTEST_METERS = 100;
const SAME_PLACE_METERS = 0.1;

/** One course for each direction that has a line to drive on. */
export function demoCourses(route: PublishedRoute | undefined, origin: Coordinates): DemoCourse[] {
  if (!route?.id || !isOnEarth(origin)) return [];
  const courses = new Map<Direction, DemoCourse>();
  for (const { id, direction, polyline, toward } of publishedDirections(route)) {
    if (courses.has(direction)) continue;
    const path = decodeRoutePolyline(polyline).filter((point, index, all) => {
      const before = all[index - 1];
      return !before || metersBetween(before, point) > SAME_PLACE_METERS;
    });
    const offsets = offsetsOf(path);
    const length = offsets.at(-1) ?? 0;
    if (length < SHORTEST_METERS) continue;
    const place = directionPlaceName(route, direction, toward);
    const isOut = direction === 'IDA';
    courses.set(direction, {
      id: `published:${id}`,
      label: place ? `Hacia ${place}` : isOut ? 'Ida' : 'Regreso',
      routeId: route.id,
      routeCode: route.code || 'KELTO',
      path,
      offsets,
      length,
      direction,
      slot: isOut ? 0 : 2,
    });
  }
  return [...courses.values()];
}

function offsetsOf(path: readonly Coordinates[]): number[] {
  let meters = 0;
  return path.map((point, index) => (meters += metersBetween(path[index - 1] ?? point, point)));
}

type Index = 0 | 1;
const INDEXES = [0, 1] as const;
const STARTS = [0.18, 0.68] as const;
const USUAL_SPEEDS = [24, 36] as const;

export const initialDemo = ({ length }: DemoCourse, moment: number): DemoFleetState => ({
  offsets: [STARTS[0] * length, STARTS[1] * length],
  stamp: moment,
});

/** The speed of one of the course's vehicles, in km/h. */
export const demoSpeed = (course: DemoCourse, index: Index): number =>
  course.demoSpeed ?? USUAL_SPEEDS[index];

/** The point `offset` metres along a path, and the direction of the path there. */
export function pointAt(
  path: readonly Coordinates[],
  offsets: readonly number[],
  offset: number,
): Coordinates & { heading: number } {
  const along = Math.min(Math.max(0, offset), offsets.at(-1) ?? 0);
  const found = offsets.findIndex((meters, index) => index > 0 && meters >= along);
  const end = found < 0 ? path.length - 1 : found;
  const [from, to] = [path[end - 1], path[end]];
  if (!from || !to) return { latitude: NaN, longitude: NaN, heading: 0 };
  const start = offsets[end - 1] ?? 0;
  const share = (along - start) / Math.max(1e-6, (offsets[end] ?? 0) - start);
  return {
    latitude: from.latitude + share * (to.latitude - from.latitude),
    longitude: from.longitude + share * (to.longitude - from.longitude),
    heading: headingDegrees(pointOf(from), pointOf(to)),
  };
}

/** Both vehicles of a course, in the same form as real ones. */
export function demoUnits(course: DemoCourse, { offsets, stamp }: DemoFleetState): TrackedUnit[] {
  const { path, label, routeId, routeCode, direction, slot, demoComfort, demoSeats } = course;
  const targetZoneId = `demo:${course.id}`;
  const quickPath = [{ id: targetZoneId, polyline: JSON.stringify(path) }];
  return INDEXES.map((index) => {
    const number = slot + index + 1;
    const digits = String(number).padStart(2, '0');
    const { latitude, longitude, heading } = pointAt(path, course.offsets, offsets[index]);
    const unit = {
      id: `demo-kelto-${number}`,
      journeyId: `demo-jornada-${number}`,
      driverName: `KELTO DEMO ${digits}`,
      code: `DEMO-${digits}`,
      lat: latitude,
      lng: longitude,
      heading,
      demoOffsetMeters: offsets[index],
      speed: demoSpeed(course, index) / 3.6,
      type: 'CAR',
      status: 'ACTIVE',
      signal: 'LIVE',
      routeId,
      routeCode,
      direction,
      targetZoneId,
      toward: label.startsWith('Hacia ') ? label.slice('Hacia '.length) : null,
      comfort: demoComfort ?? (index === 0 ? 'AIR' : 'NO_AIR'),
      seatsAvailable: demoSeats ?? (index === 0 ? 4 : 3),
      lastSeenAt: new Date(stamp).toISOString(),
      quickPath,
    };
    // A simulated vehicle has no plate, no driver and no passengers.
    return unit as unknown as TrackedUnit;
  });
}
