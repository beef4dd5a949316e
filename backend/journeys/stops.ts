import { distanceMeters } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';
import type { JourneyStop } from '@/domain/journeys';

import { labelOf } from '../maps/places';
import { directionOfRide, dropoffPoint, isFlexible } from '../rides/ride';
import type { Ride } from '../rides/ride';
import { waitEndsAt } from '../rides/rides';
import { placeOnLine } from '../town/onLine';
import type { OnLine } from '../town/onLine';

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
 * All stops in driving order. Closed ones come first, and those that would hold up the others last.
 */
export function stopsOf(rides: readonly Ride[]): Stop[] {
  const pickups = rides.map(pickupOf);
  const awaited = pickups.filter(isOpen);
  const isNearOther = rides.some(isNearStop);
  // A driver who has passed a passenger may only have forgotten to confirm the boarding, so that
  // usually stays the next thing to do. It would hold up the others in two cases: if the service has
  // refused to board the passenger, whose phone may be at home; and near somebody else's stop, where
  // the driver would confirm the wrong passenger.
  const holdsUp = (ride: Ride) => isPassed(ride) && (ride.isBoardingRefused || isNearOther);
  return [...pickups, ...rides.map((ride) => beforeWhoWaits(dropoffOf(ride), awaited))].sort(
    (a, b) =>
      Number(isOpen(a)) - Number(isOpen(b)) ||
      Number(holdsUp(a.ride)) - Number(holdsUp(b.ride)) ||
      a.along - b.along,
  );
}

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

/** A vehicle this far beyond a pickup no longer waits there. */
const LEFT_METERS = 150;

/**
 * The stop to which the driver is led from a place. That is the next one, with one exception: if they
 * have driven on from a pickup without saying who got on, they are led to where the others wait.
 */
export function stopToDriveTo(stops: readonly Stop[], place: Point, now: number): Stop | undefined {
  const hasLeft = ({ status, type, ride, along }: Stop) =>
    type === 'PICKUP' &&
    status === 'ARRIVED' &&
    alongLine(ride, place) > along + LEFT_METERS &&
    // Some drivers wait for a reserved passenger further on, in the shade.
    (ride.agreedAt === undefined || (waitEndsAt(ride) ?? 0) <= now);
  const left = stops.filter(hasLeft).map((stop) => stop.ride);
  const onward = nextStop(stops.filter((stop) => !left.includes(stop.ride)));
  // Free drop-offs have no place to drive to.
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
  };
}

function dropoffOf(ride: Ride): Stop {
  const line = directionOfRide(ride)?.line ?? [];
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
  };
}

const alongLine = (ride: Ride, place: OnLine) =>
  placeOnLine(directionOfRide(ride)?.line ?? [], place).alongMeters;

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
