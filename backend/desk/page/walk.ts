import {
  distanceMeters,
  headingDegrees,
  lengthMeters,
  nearestOnLine,
  pointAlong,
} from '@/domain/geometry';
import type { Point } from '@/domain/geometry';
import type { RideRequest } from '@/domain/rides';

import { walkingWay } from '../../town/roads';

/** A walking route, and how much of it has been walked. */
export interface Walk {
  to: Point;
  line: Point[];
  alongMeters: number;
}

interface Step {
  point: Point;
  /** Null while the phone stands. */
  heading: number | null;
  walk: Walk | null;
}

const HERE_METERS = 3;

/**
 * The passenger's next step: to the meeting point, and then along with the vehicle until they get
 * off.
 */
export function followRide(from: Point, ride: RideRequest, before: Walk | null, meters: number) {
  const vehicle = ride.matchedJourney?.unit;
  if (ride.status !== 'PICKED_UP' || !vehicle) {
    const meeting = { lat: ride.pickupMeetingLat, lng: ride.pickupMeetingLng };
    return walkTo(from, meeting, before, meters);
  }
  const { lat, lng, heading } = vehicle;
  return { point: { lat, lng }, heading, walk: null };
}

/** The next step towards the line. Null if the phone is already there. */
export function walkToLine(
  from: Point,
  line: readonly Point[],
  before: Walk | null,
  meters: number,
): Step | null {
  const { point, offMeters } = nearestOnLine(line, from);
  return offMeters <= HERE_METERS ? null : walkTo(from, before?.to ?? point, before, meters);
}

function walkTo(from: Point, to: Point, before: Walk | null, meters: number): Step {
  const isSame = before !== null && distanceMeters(before.to, to) <= HERE_METERS;
  const walk = isSame ? before : { to, line: wayTo(from, to), alongMeters: 0 };
  const alongMeters = Math.min(lengthMeters(walk.line), walk.alongMeters + meters);
  const point = pointAlong(walk.line, alongMeters);
  const isMoving = distanceMeters(from, point) > 0.1;
  const heading = isMoving ? headingDegrees(from, point) : null;
  return { point, heading, walk: { ...walk, alongMeters } };
}

const wayTo = (from: Point, to: Point): Point[] => [
  from,
  ...walkingWay(from, to).stretches.flatMap(({ line }) => line),
  to,
];
