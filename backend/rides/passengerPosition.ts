import { distanceMeters } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';

import { headOnWith, journeyOf } from '../journeys/journeys';
import { isPrecise } from '../units/accuracy';
import type { Fix } from '../units/unit';
import type { World } from '../world';
import { FASTEST_DRIVE, FRESH_MS, hasPickupAhead, isFarFrom } from './approach';
import { isFlexible } from './ride';
import type { Ride } from './ride';
import { boardPassenger, completeRide } from './rides';

const RESTING_METERS = 30;
const BESIDE_METERS = 25;
const RIDDEN_METERS = 60;
const AWAY_METERS = 80;
const SUGGESTED_AFTER = 2;
const CLOSED_AFTER = 3;
/** A phone that is further away than this from the origin isn't with whoever waits there. */
const APART_METERS = 500;

/** Metres per second. */
const FASTEST_WALK = 2.5;

interface Sent extends Point {
  sessionId: string;
  speed?: number | null;
  accuracy?: number | null;
  capturedAt?: string;
  autoBoardingDetection?: boolean;
  dropoffDetection?: boolean;
  /** The passenger wants the ride to end by itself. */
  autoDropoffDetection?: boolean;
}

export function followPassenger(world: World, ride: Ride, sent: Sent): void {
  const { lat, lng, autoBoardingDetection, dropoffDetection } = sent;
  const now = world.clock.now();
  const at = Math.min(Date.parse(sent.capturedAt ?? '') || now, now);
  const before = world.passengerFixes.get(ride.id);
  const last = before?.phones.get(sent.sessionId);
  // A position that comes again, or late, tells nothing new. A last one in the future was dated before the
  // machine's clock was put back, and doesn't count.
  if (last && at <= last.at && last.at <= now) return;
  const vehicle = world.fixes.get(ride.unitId ?? '');
  const meters = vehicle ? distanceMeters(vehicle, sent) : Infinity;
  const isBeside =
    !!vehicle &&
    ride.arrivedAt !== null &&
    meters <= BESIDE_METERS + metersSince(vehicle.at, sent, at, last);
  // Whoever is that quick still rides: the vehicle's own place is a little older.
  const isRiding = (sent.speed ?? 0) > FASTEST_WALK;
  // The phone of who asked for somebody else has never been in the vehicle.
  const mayLeave = dropoffDetection === true && !ride.isForOther;
  const isAway = mayLeave && !!vehicle && !isRiding && areApart(vehicle, sent, at);
  // A paid seat is given away only when both phones tell how well they know their place, and this one that it walks.
  const isSurelyAway = isAway && tellsAll(sent) && vehicle.accuracy !== null;
  const isResting = last !== undefined && distanceMeters(last.rest, sent) <= RESTING_METERS;
  const phone = {
    lat,
    lng,
    at,
    accuracy: sent.accuracy ?? null,
    wasSure: last !== undefined && (last.wasSure || isPrecise(last)),
    rest: isResting ? last.rest : { lat, lng, since: at },
    besideSince: isBeside ? (last?.besideSince ?? { phone: { lat, lng }, vehicle }) : null,
  };
  const fix = {
    phones: new Map(before?.phones).set(sent.sessionId, phone),
    timesAway: isAway ? (before?.timesAway ?? 0) + 1 : 0,
    timesSurelyAway: isSurelyAway ? (before?.timesSurelyAway ?? 0) + 1 : 0,
  };
  world.passengerFixes.set(ride.id, fix);
  // After a restart a phone's first place is known already, but not which one told it.
  const isFirst = !phone.wasSure && (ride.isForOther === null || fix.phones.size > 1);
  if (isPrecise(phone)) noteWhoRides(world, ride, phone, { isBeside, isFirst });

  const { besideSince } = phone;
  // Both phone and vehicle must have moved: somebody may leave a waiting vehicle in another one.
  const hasRidden =
    !!vehicle &&
    besideSince !== null &&
    distanceMeters(besideSince.phone, sent) >= RIDDEN_METERS &&
    distanceMeters(besideSince.vehicle, vehicle) >= RIDDEN_METERS;
  const isAlone = ride.partySize === 1 && !ride.exclusive;
  // Only a fare that is held can be spent without the driver.
  const canBoard = isAlone && ride.paymentStatus === 'HELD';
  if (ride.status === 'MATCHED' && autoBoardingDetection && hasRidden && canBoard) {
    boardPassenger(world, ride);
    headOnWith(world, ride);
  }
  if (ride.status !== 'PICKED_UP') return;
  // Of two phones the one that walks about may be at home, while its owner rides with the other: they are asked.
  const isOnlyPhone = fix.phones.size === 1;
  const canClose = isAlone && isOnlyPhone && isFlexible(ride) && ride.paymentStatus === 'PAID';
  if (sent.autoDropoffDetection && canClose && fix.timesSurelyAway >= CLOSED_AFTER) {
    completeRide(world, ride);
  } else if (fix.timesAway >= SUGGESTED_AFTER && !ride.dropoffSuggestedAt) {
    world.rides.update(ride, { dropoffSuggestedAt: now });
  }
}

/**
 * Notes whether the passenger asked for somebody else: then the first place that their phone tells is far
 * from the origin. That place may also come late, from somebody who sits in the vehicle already. Of several
 * phones one near the origin is enough: another one may lie at home.
 */
function noteWhoRides(
  world: World,
  ride: Ride,
  phone: Point,
  { isBeside, isFirst }: { isBeside: boolean; isFirst: boolean },
): void {
  const isFar = distanceMeters(ride.origin, phone) > APART_METERS;
  const isNews = isFirst && ride.status === 'MATCHED';
  const isForOther = !isBeside && (isNews ? isFar && ride.isForOther !== false : ride.isForOther);
  if (isForOther !== ride.isForOther) world.rides.update(ride, { isForOther });
}

/**
 * Whether the phone was surely not in the vehicle. Either of them may be twice as far off as it says, and the vehicle
 * drives on between two reports: with its passenger it may stand at the next lights by now.
 */
function areApart(vehicle: Fix, sent: Sent, at: number): boolean {
  const between = Math.abs(at - vehicle.at);
  const driven = ((vehicle.speed ?? FASTEST_DRIVE) * between) / 1000;
  const unsure = 2 * ((vehicle.accuracy ?? 0) + (sent.accuracy ?? 0));
  return between <= FRESH_MS && distanceMeters(vehicle, sent) > AWAY_METERS + driven + unsure;
}

const tellsAll = ({ speed, accuracy }: Sent): boolean =>
  typeof accuracy === 'number' && typeof speed === 'number' && speed >= 0;

/**
 * How far the vehicle has driven since it told its place, if the passenger sits in it: as far as their own
 * phone moves in that time.
 */
function metersSince(
  vehicleAt: number,
  sent: Sent,
  at: number,
  last?: Point & { at: number },
): number {
  const moved = last && at > last.at ? distanceMeters(last, sent) / ((at - last.at) / 1000) : 0;
  const speed = Math.min(sent.speed ?? moved, FASTEST_DRIVE);
  return (Math.max(0, speed) * Math.min(Math.abs(at - vehicleAt), FRESH_MS)) / 1000;
}

/**
 * Whether the vehicle is surely too far away for its passenger to have got on.
 *
 * - The passenger may be signed in on several phones, of which one lies at home. So all of them must be far from the
 *   vehicle, and know well where they are.
 * - The phone of somebody who asked for another person says nothing of that person, who counts as waiting at the
 *   meeting point until the vehicle has come by there.
 * - The driver may have said that they arrived when they were elsewhere. Until the vehicle has come by, nobody can
 *   sit in it: a phone that has fallen silent counts as being where it was last.
 * - A vehicle on its way back from the end of the line has come by everybody.
 */
export function isElsewhere(world: World, ride: Ride): boolean {
  const at = world.clock.now();
  const unit = world.units.get(ride.unitId);
  const hasComeBy =
    unit !== undefined && (journeyOf(world, unit)?.isAtEnd || !hasPickupAhead(world, ride, unit));
  if (ride.isForOther) {
    return !hasComeBy && isFarFrom(world, ride, { ...ride.meetingPoint, at });
  }
  const phones = [...(world.passengerFixes.get(ride.id)?.phones.values() ?? [])];
  const isYetToCome = ride.isArrivalFalse && !hasComeBy;
  const isFar = (phone: (typeof phones)[number]) =>
    isPrecise(phone) && isFarFrom(world, ride, isYetToCome ? { ...phone, at } : phone);
  return phones.length > 0 && phones.every(isFar);
}
