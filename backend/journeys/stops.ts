import { distanceMeters } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';
import type { JourneyStop } from '@/domain/journeys';

import { labelOf } from '../maps/places';
import { directionOfRide, dropoffPoint, isFlexible } from '../rides/ride';
import type { Ride } from '../rides/ride';
import { waitEndsAt } from '../rides/rides';
import { isOffLine, placeOnLine } from '../town/onLine';
import type { OnLine } from '../town/onLine';
import type { Unit } from '../units/unit';
import type { World } from '../world';

/**
 * A journey's stops: a pickup and a drop-off for every ride. They aren't saved, but calculated from
 * the rides.
 */

export interface Stop extends Point {
  id: string;
  ride: Ride;
  type: JourneyStop['type'];
  status: JourneyStop['status'];
  label: string;
  /** Metres along the direction. */
  along: number;
  arrivedAt: number | null;
  isFlexible: boolean;
  /** Whether the driver has driven on from here without reporting it, and isn't led back. */
  isLeft: boolean;
}

export const pickupId = (ride: Ride) => `subida-${ride.id}`;
export const dropoffId = (ride: Ride) => `bajada-${ride.id}`;

export const isOpen = ({ status }: Pick<Stop, 'status'>) =>
  status === 'PENDING' || status === 'ARRIVED';

/**
 * Places this close together count as one, because a vehicle at one of them is also at the other.
 */
const ONE_PLACE_METERS = 30;
const JUST_METERS = 0.001;
export const isAtOnePlace = (a: Point, b: Point) => distanceMeters(a, b) <= ONE_PLACE_METERS;

/**
 * The stops of a unit's rides, in driving order. That depends on where the vehicle is. The rides are
 * those that it has accepted, unless others are given.
 */
export function stopsOfUnit(
  world: World,
  { id }: Unit,
  rides: readonly Ride[] = world.acceptedRides(id),
): Stop[] {
  const fix = world.fixes.get(id);
  return stopsOf(rides, fix && { place: fix.lastSure ?? fix, now: world.clock.now() });
}

interface Vehicle {
  place: Point;
  now: number;
}

/**
 * All stops in driving order. Closed ones come first, and those that would hold up the others last.
 */
export function stopsOf(rides: readonly Ride[], vehicle?: Vehicle): Stop[] {
  const pickups = rides.map(pickupOf);
  const awaited = pickups.filter(isOpen);
  const stops = [...pickups, ...rides.map((ride) => beforeWhoWaits(dropoffOf(ride), awaited))];
  const left = vehicle ? ridesLeft(stops, vehicle) : [];
  for (const stop of stops) stop.isLeft = left.includes(stop.ride);
  const isNearOther = rides.some(isNearStop);
  const isNearPickup = awaited.some(({ ride, isLeft }) => !isLeft && isNearStop(ride));
  // A driver who has passed a passenger may only have forgotten to confirm the boarding, so that
  // usually stays the next thing to do. It would hold up the others in two cases: if the service has
  // refused to board the passenger, whose phone may be at home; and near somebody else's stop, where
  // the driver would confirm the wrong passenger. The phone of a passenger who has left in another
  // vehicle may send no position, or be near this one, so near another pickup the distance decides.
  const holdsUp = ({ ride, isLeft }: Stop) =>
    (isPassed(ride) && (ride.isBoardingRefused || isNearOther)) ||
    (isLeft && (isNearPickup || !isUnanswered(ride)));
  return stops.sort(
    (a, b) =>
      Number(isOpen(a)) - Number(isOpen(b)) ||
      Number(holdsUp(a)) - Number(holdsUp(b)) ||
      a.along - b.along,
  );
}

/** Whether the driver still has to say if the passenger got on where the vehicle arrived. */
const isUnanswered = ({ status, arrivedAt }: Ride): boolean =>
  status === 'MATCHED' && arrivedAt !== null;

/**
 * The rides whose driver has driven on from a pickup without saying who got on. Until they have said
 * it, they can't report who got on or off since then either, so this includes the rides whose stop
 * they have passed in the meantime.
 */
function ridesLeft(stops: readonly Stop[], { place, now }: Vehicle): readonly Ride[] {
  const behind = stops
    .filter((stop) => isOpen(stop) && isBehind(stop, place))
    .map(({ ride }) => ride);
  // Some drivers wait for a reserved passenger further on, in the shade.
  const isOver = (ride: Ride) => ride.agreedAt === undefined || (waitEndsAt(ride) ?? 0) <= now;
  const unanswered = behind.filter((ride) => isUnanswered(ride) && isOver(ride));
  if (unanswered.length === 0) return [];
  // Off its line, the vehicle may still be on the way to a door.
  const isOnLine = (ride: Ride) => !isOffLine(placeOnLine(lineOf(ride), place));
  return [...unanswered, ...behind.filter((ride) => !isUnanswered(ride) && isOnLine(ride))];
}

/** A vehicle this far beyond a stop is no longer there. */
const LEFT_METERS = 150;

/**
 * The distance counts, too: for a vehicle at a door away from the line, the nearest part of the line
 * may be another one with each position.
 */
const isBehind = (stop: Stop, place: Point): boolean =>
  alongLine(stop.ride, place) > stop.along + LEFT_METERS &&
  distanceMeters(stop, place) > LEFT_METERS;

/** Whether the vehicle has driven on from the pickup without the passenger being reported aboard. */
const isPassed = ({ status, isMissed }: Ride): boolean => status === 'MATCHED' && isMissed;

/** Whether the vehicle is near a stop of the ride where the driver has to halt. */
const isNearStop = (ride: Ride): boolean =>
  ride.phase === 'NEAR_DESTINATION'
    ? !isFlexible(ride)
    : !ride.isMissed && (ride.phase === 'DRIVER_NEAR' || ride.phase === 'DRIVER_ARRIVED');

/**
 * Puts the drop-off of a passenger aboard before all pickups at the same place, because those who
 * get on there may be late, or never come.
 */
function beforeWhoWaits(dropoff: Stop, awaited: readonly Stop[]): Stop {
  if (!dropoff.ride.boardedAt || !isOpen(dropoff) || dropoff.isFlexible) return dropoff;
  const here = awaited.filter((pickup) => isAtOnePlace(pickup, dropoff));
  const along = Math.min(dropoff.along, ...here.map((pickup) => pickup.along - JUST_METERS));
  return { ...dropoff, along };
}

/**
 * The next open stop that the driver has to drive to. Free drop-offs come last, since they happen
 * wherever the passenger wants.
 */
export const nextStop = (stops: readonly Stop[]): Stop | undefined =>
  stops.find((stop) => isOpen(stop) && !(stop.type === 'DROPOFF' && stop.isFlexible)) ??
  stops.find(isOpen);

/**
 * The stop to which the driver is led. That is the next one, with one exception: if they have driven
 * on without saying who got on, they are led to where the others wait. Free drop-offs have no place
 * to drive to.
 */
export function stopToDriveTo(stops: readonly Stop[]): Stop | undefined {
  const onward = nextStop(stops.filter(({ isLeft }) => !isLeft));
  return onward && !onward.isFlexible ? onward : nextStop(stops);
}

/**
 * The stop's name for its driver. It may describe the passenger's home, so it is empty once the ride
 * is over. Looking up a name takes time, so this isn't part of `stopsOf`.
 */
export function shownLabel({ type, label, ride }: Stop): string {
  if (ride.endedAt !== null) return '';
  return type === 'PICKUP' ? label : dropoffLabel(ride);
}

/**
 * The drop-off's name for the driver who has accepted the ride. A passenger who walks on from there
 * has a destination elsewhere, whose name would mislead the driver.
 */
export function dropoffLabel(ride: Parameters<typeof dropoffPoint>[0]): string {
  const { lat, lng, label } = ride.destination;
  const place = dropoffPoint(ride);
  if (!place || lat === undefined || lng === undefined) return label;
  return isAtOnePlace(place, { lat, lng }) ? label : labelOf(place);
}

function pickupOf(ride: Ride): Stop {
  const { meetingPoint, arrivedAt } = ride;
  return {
    id: pickupId(ride),
    ride,
    type: 'PICKUP',
    status: pickupStatus(ride),
    ...meetingPoint,
    along: alongLine(ride, meetingPoint),
    arrivedAt,
    isFlexible: false,
    isLeft: false,
  };
}

function dropoffOf(ride: Ride): Stop {
  const line = lineOf(ride);
  const end = line.at(-1) ?? ride.meetingPoint;
  const place = dropoffPoint(ride) ?? end;
  return {
    id: dropoffId(ride),
    ride,
    type: 'DROPOFF',
    status: dropoffStatus(ride),
    lat: place.lat,
    lng: place.lng,
    label: ride.destination.label,
    // Just after the pickup if both are at the same place.
    along: alongLine(ride, place) + JUST_METERS,
    arrivedAt: ride.dropoffArrivedAt,
    isFlexible: isFlexible(ride),
    isLeft: false,
  };
}

const lineOf = (ride: Ride) => directionOfRide(ride)?.line ?? [];

const alongLine = (ride: Ride, place: OnLine) => placeOnLine(lineOf(ride), place).alongMeters;

function pickupStatus({ status, arrivedAt, boardedAt }: Ride): JourneyStop['status'] {
  if (boardedAt) return 'COMPLETED';
  if (status === 'MATCHED') return arrivedAt ? 'ARRIVED' : 'PENDING';
  return status === 'NO_SHOW' ? 'NO_SHOW' : 'CANCELLED';
}

function dropoffStatus({ status, dropoffArrivedAt }: Ride): JourneyStop['status'] {
  if (status === 'COMPLETED') return 'COMPLETED';
  if (status !== 'MATCHED' && status !== 'PICKED_UP') return 'CANCELLED';
  return dropoffArrivedAt ? 'ARRIVED' : 'PENDING';
}
