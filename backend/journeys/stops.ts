import { distanceMeters } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';
import type { JourneyStop } from '@/domain/journeys';

import { labelOf } from '../maps/places';
import { directionOfRide, dropoffPoint, isFlexible } from '../rides/ride';
import type { Ride } from '../rides/ride';
import { placeOnLine } from '../town/onLine';

/** A journey's itinerary: a pickup and a drop-off for every ride, read from the rides themselves. */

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
const dropoffId = (ride: Ride) => `bajada-${ride.id}`;

export const isOpen = ({ status }: Pick<Stop, 'status'>) =>
  status === 'PENDING' || status === 'ARRIVED';

/** Places this close together are one: a vehicle that stands at one stands at the other. */
const ONE_PLACE_METERS = 30;
const JUST_METERS = 0.001;
export const isAtOnePlace = (a: Point, b: Point) => distanceMeters(a, b) <= ONE_PLACE_METERS;

/** In driving order, closed ones first, and last those that would hold up everybody else. */
export function stopsOf(rides: readonly Ride[]): Stop[] {
  const pickups = rides.map(pickupOf);
  const awaited = pickups.filter(isOpen);
  return [...pickups, ...rides.map((ride) => beforeWhoWaits(dropoffOf(ride), awaited))].sort(
    (a, b) =>
      Number(isOpen(a)) - Number(isOpen(b)) ||
      Number(holdsUp(a.ride)) - Number(holdsUp(b.ride)) ||
      a.along - b.along,
  );
}

/**
 * The vehicle has driven on from the pickup, and its driver can't confirm there that somebody got on: a phone at home
 * may have asked for them. Drivers who have merely forgotten to confirm it are still asked to do that next.
 */
const holdsUp = ({ status, isMissed, isBoardingRefused }: Ride): boolean =>
  status === 'MATCHED' && isMissed && isBoardingRefused;

/** Whoever is aboard gets off before others get on at the same place: they may be late, or never come. */
function beforeWhoWaits(dropoff: Stop, awaited: readonly Stop[]): Stop {
  if (!dropoff.ride.boardedAt || !isOpen(dropoff) || dropoff.isFlexible) return dropoff;
  const here = awaited.filter((pickup) => isAtOnePlace(pickup, dropoff));
  const along = Math.min(dropoff.along, ...here.map((pickup) => pickup.along - JUST_METERS));
  return { ...dropoff, along };
}

/** The next open stop with a place to drive to; free drop-offs close wherever the passenger wants. */
export const nextStop = (stops: readonly Stop[]): Stop | undefined =>
  stops.find((stop) => isOpen(stop) && !(stop.type === 'DROPOFF' && stop.isFlexible)) ??
  stops.find(isOpen);

/**
 * The stop's name for its driver. A passenger who walks on from the drop-off has a destination elsewhere, whose name
 * would mislead the driver. Looking up a name takes time, so this isn't part of `stopsOf`.
 */
export function shownLabel(stop: Stop): string {
  const { lat, lng } = stop.ride.destination;
  if (stop.type === 'PICKUP' || lat === undefined || lng === undefined) return stop.label;
  return isAtOnePlace(stop, { lat, lng }) ? stop.label : labelOf(stop);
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
    // Just behind the pickup when both lie at one place.
    along: alongLine(ride, place) + JUST_METERS,
    arrivedAt: ride.dropoffArrivedAt,
    isFlexible: isFlexible(ride),
  };
}

const alongLine = (ride: Ride, place: Point) =>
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
