import { distanceMeters } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';
import { activeStopNotice } from '@/domain/stopNotices';

import { newId } from '../ids';
import { isOffLine, metersUntil, placeOnLine, withAlong } from '../town/onLine';
import { isPrecise, tellsNearby } from '../units/accuracy';
import type { Unit } from '../units/unit';
import type { World } from '../world';
import { isOnDetour } from './detour';
import { directionOfRide, dropoffPoint } from './ride';
import type { PhoneFix, Ride } from './ride';
import { tellOfStop } from './tripWishes';

export const NEAR_PICKUP_METERS = 300;
const NEAR_DROPOFF_METERS = 500;
/** A vehicle that stands this close to the point that its passenger marked may be there for them. */
export const AT_STOP_METERS = 50;
/** Further than a vehicle drives between two positions. */
const ELSEWHERE_METERS = 500;
/** Metres per second. */
export const FASTEST_DRIVE = 25;
/**
 * How long a position counts as current. If older ones did, too, a vehicle that no longer sends any
 * would seem to fall behind its own passengers.
 */
export const FRESH_MS = 20_000;
/** Further than a vehicle drives before the phone of a passenger aboard sends its next position. */
const LEFT_BEHIND_METERS = 500;
/** Further than somebody strays from their way to the meeting point, or than their phone is off. */
const OFF_WAY_METERS = 100;

/**
 * Updates the vehicle's rides after it has moved: it may have come near a meeting point or
 * drop-off, or missed a passenger.
 */
export function followVehicle(world: World, unit: Unit, place: Point): void {
  for (const ride of world.acceptedRides(unit.id)) {
    const dropoff = dropoffPoint(ride) ?? markedStop(ride);
    followPastPickup(world, ride, place);
    askAgainAtStop(world, ride, place);
    if (ride.isArrivalFalse && isNear(ride, ride.meetingPoint, place, NEAR_PICKUP_METERS)) {
      // The driver's waiting time begins only now. If the vehicle had been near before and now comes
      // back from the end of its direction, the driver had reported the arrival too late, and the
      // passenger may have got off long ago.
      const isBack = world.journeys.get(ride.journeyId ?? '')?.isAtEnd;
      const isTold = ride.phase === 'MATCHED' || (ride.phase === 'DRIVER_NEAR' && !isBack);
      if (isTold) awaitPassenger(world, ride);
      else world.rides.update(ride, { isArrivalFalse: false, arrivedAt: world.clock.now() });
    }
    if (ride.phase === 'MATCHED') {
      if (!isNear(ride, ride.meetingPoint, place, NEAR_PICKUP_METERS)) continue;
      world.rides.update(ride, { phase: 'DRIVER_NEAR' });
      world.raise({ type: 'vehicle-near', ride });
    } else if (ride.phase === 'IN_PROGRESS' && dropoff && !ride.dropoffReportedAt) {
      if (!isNear(ride, dropoff, place, NEAR_DROPOFF_METERS)) continue;
      world.rides.update(ride, { phase: 'NEAR_DESTINATION' });
      world.raise({ type: 'dropoff-near', ride });
    }
  }
}

/**
 * The vehicle has come to the meeting point. The passenger is notified, and the driver's waiting
 * time begins.
 */
export function awaitPassenger(world: World, ride: Ride): void {
  world.rides.update(ride, {
    arrivedAt: world.clock.now(),
    phase: 'DRIVER_ARRIVED',
    isMissed: false,
    isArrivalFalse: false,
  });
  world.raise({ type: 'vehicle-arrived', ride });
}

/**
 * Whether the vehicle will soon be at a stop. On its way round a district, it may pass the stop long
 * before. For a door away from the line, only the distance counts, since the way there isn't known.
 */
function isNear(ride: Ride, stop: Point, place: Point, meters: number): boolean {
  if (distanceMeters(stop, place) > meters) return false;
  const isBeside = isOffLine(placeOnLine(directionOfRide(ride)?.line ?? [], stop));
  return isBeside || Math.abs(metersPast(ride, stop, place)) <= 2 * meters;
}

/** Where a passenger with a free drop-off has asked to get off. Null if they marked no place. */
const markedStop = ({ stopRequest }: Ride): Point | null =>
  (activeStopNotice(stopRequest) && stopRequest.point) || null;

/**
 * The vehicle has come to the point that its passenger marked, and the driver had answered before.
 * The new id is needed because the driver's app opens each request only once.
 */
function askAgainAtStop(world: World, ride: Ride, place: Point): void {
  const { stopRequest } = ride;
  const stop = markedStop(ride);
  if (!stop || !stopRequest?.isAskedAgain) return;
  if (metersPast(ride, stop, place) < -AT_STOP_METERS) return;
  const question = { status: 'REQUESTED', isAskedAgain: false, isStillAboard: false } as const;
  world.rides.update(ride, { stopRequest: { ...stopRequest, ...question, id: newId('aviso') } });
  // A passenger who has reported getting off no longer asks for a stop. The driver's app still asks
  // whether they have got off, so that the ride can end.
  if (!ride.dropoffReportedAt) tellOfStop(world, ride);
}

/**
 * Notes when the vehicle has passed its passenger, whom the driver may not have seen. If the
 * meeting point was ahead when the driver accepted, any position far enough beyond it counts, even
 * if the vehicle sent none near it. Otherwise, the vehicle was beyond it from the start and has to
 * turn back. It can't miss anybody until it has been near.
 */
function followPastPickup(world: World, ride: Ride, place: Point): void {
  const canMiss =
    ride.phase === 'DRIVER_NEAR' ||
    (ride.phase === 'MATCHED' && ride.wasAhead) ||
    ride.phase === 'DRIVER_ARRIVED';
  if (!canMiss) return;
  // A vehicle on its way to a door, or back from it, hasn't passed anybody else for that.
  const isPast = metersPastPickup(ride, place) > NEAR_PICKUP_METERS;
  const hasLeft = isPast && (ride.isMissed || !isOnDetour(world, ride, place));
  const isMissed =
    hasLeft &&
    (ride.arrivedAt === null ? !ridesAlong(world, ride, place) : staysBehind(world, ride, place));
  if (isMissed !== ride.isMissed) world.rides.update(ride, { isMissed });
}

/**
 * Whether the passenger is in the vehicle, although its driver had no connection to report it. Their
 * phone is then near the vehicle, and has left the way from the origin to the meeting point.
 */
function ridesAlong(world: World, ride: Ride, vehicle: Point): boolean {
  const { origin, meetingPoint, isForOther } = ride;
  const hasLeftWay = (phone: Point) =>
    distanceMeters(origin, phone) + distanceMeters(phone, meetingPoint) >
    distanceMeters(origin, meetingPoint) + 2 * OFF_WAY_METERS;
  const isAboard = (phone: PhoneFix) =>
    isKnown(phone) && distanceMeters(phone, vehicle) <= LEFT_BEHIND_METERS && hasLeftWay(phone);
  return !isForOther && phonesOf(world, ride).some(isAboard);
}

export const phonesOf = ({ passengerFixes }: World, { id }: Ride): PhoneFix[] => [
  ...(passengerFixes.get(id)?.phones.values() ?? []),
];

const isKnown = (phone: PhoneFix): boolean => phone.accuracy !== null && tellsNearby(phone);

/**
 * Whether the passenger was left behind by a driver who had waited and then drove on without
 * reporting anything. A phone aboard moves along with the vehicle. One that stands still sends no
 * more positions.
 */
function staysBehind(world: World, ride: Ride, vehicle: Point): boolean {
  const phones = phonesOf(world, ride);
  if (ride.isForOther) return false;
  const known = phones.filter(isKnown);
  if (known.some((phone) => distanceMeters(phone, vehicle) <= LEFT_BEHIND_METERS)) return false;
  // Keep the last result while any phone has only a vague position, or while no position is known.
  // After a restart, none is known for phones that stand still.
  const isUnsure = known.length === 0 || known.length < phones.length;
  return isUnsure ? ride.isMissed : true;
}

const metersPastPickup = (ride: Ride, place: Point) => metersPast(ride, ride.meetingPoint, place);

function metersPast(ride: Ride, stop: Point, place: Point): number {
  const line = directionOfRide(ride)?.line ?? [];
  return placeOnLine(line, place).alongMeters - placeOnLine(line, stop).alongMeters;
}

/** The meeting point, with the time that this vehicle passes it next. */
export function meetingPointFor(
  { fixes, vehicles }: World,
  ride: Ride,
  unit: Unit,
): Ride['meetingPoint'] {
  const { meetingPoint } = ride;
  const direction = directionOfRide(ride);
  const place = fixes.get(unit.id);
  if (!direction || !place) return meetingPoint;
  const { line } = direction;
  // A simulated vehicle may still drive in the other direction.
  const turnsFirst = (vehicles.get(unit.id)?.direction ?? direction).id !== direction.id;
  const alongMeters = turnsFirst ? 0 : placeOnLine(line, place).alongMeters;
  return withAlong(meetingPoint, alongMeters + metersUntil(line, alongMeters, meetingPoint));
}

/**
 * Whether a vehicle on the ride's trayecto reaches the meeting point without turning back. It may
 * also be a little beyond it, since its driver may have stopped there to accept the ride.
 */
export function hasPickupAhead({ fixes }: World, ride: Ride, unit: Unit): boolean {
  const place = fixes.get(unit.id);
  return (
    !!place && unit.routeId === ride.routeId && metersPastPickup(ride, place) <= NEAR_PICKUP_METERS
  );
}

/**
 * Whether the ride's vehicle is certainly too far from a place to have met somebody there. The
 * older the two positions are, the closer the vehicle may have come since, but only as fast as a
 * vehicle drives. So drivers who are far away gain nothing if their phone sends no positions, or
 * only vague ones.
 */
export function isFarFrom(world: World, { unitId }: Ride, place: Point & { at: number }): boolean {
  const fix = world.fixes.get(unitId ?? '');
  const vehicle = fix && isPrecise(fix) ? fix : fix?.lastSure;
  if (!vehicle) return false;
  const secondsSince = ({ at }: { at: number }) =>
    Math.max(0, world.clock.now() - at - FRESH_MS) / 1000;
  const closer = FASTEST_DRIVE * (secondsSince(vehicle) + secondsSince(place));
  return distanceMeters(vehicle, place) > ELSEWHERE_METERS + closer;
}
