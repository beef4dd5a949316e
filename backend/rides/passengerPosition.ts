import { distanceMeters } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';

import { headOnWith, journeyOf } from '../journeys/journeys';
import { isPrecise } from '../units/accuracy';
import type { Fix } from '../units/unit';
import type { World } from '../world';
import { FASTEST_DRIVE, FRESH_MS, hasPickupAhead, isFarFrom, phonesOf } from './approach';
import { isFlexible } from './ride';
import type { PhoneFix, Ride } from './ride';
import { boardPassenger, completeRide } from './rides';
import { wereSilentTogether } from './silentTogether';

const RESTING_METERS = 30;
const BESIDE_METERS = 25;
const RIDDEN_METERS = 60;
/** Within this distance from the meeting point, nearly all phones aboard are seen beside the vehicle. */
const SEEN_METERS = 1000;
const AWAY_METERS = 80;
const SUGGESTED_AFTER = 2;
const CLOSED_AFTER = 3;
/** A phone that is further than this from the origin isn't with the person who waits there. */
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
  /** The passenger wants the ride to end automatically when they get off. */
  autoDropoffDetection?: boolean;
}

export function followPassenger(world: World, ride: Ride, sent: Sent): void {
  const now = world.clock.now();
  const at = Math.min(Date.parse(sent.capturedAt ?? '') || now, now);
  const before = world.passengerFixes.get(ride.id);
  const last = before?.phones.get(sent.sessionId);
  // Ignore positions that arrive twice or late. But if the last one is in the future, the machine's
  // clock has been set back since, and it doesn't count.
  if (last && at <= last.at && last.at <= now) return;
  const vehicle = world.fixes.get(ride.unitId ?? '');
  const phone = phoneFix(ride, vehicle, sent, at, last);
  // If the passenger requested the ride for somebody else, their phone was never in the vehicle.
  const mayLeave = sent.dropoffDetection === true && !ride.isForOther;
  const isAway = mayLeave && !!vehicle && areApart(vehicle, sent, at);
  // A paid ride only ends automatically if both phones report their accuracy, and the passenger's
  // phone also its speed.
  const isSurelyAway = isAway && tellsAll(sent) && vehicle.accuracy !== null;
  const phones = new Map(before?.phones).set(sent.sessionId, phone);
  const timesAway = isAway ? (before?.timesAway ?? 0) + 1 : 0;
  const timesSurelyAway = isSurelyAway ? (before?.timesSurelyAway ?? 0) + 1 : 0;
  world.passengerFixes.set(ride.id, { phones, timesAway, timesSurelyAway });
  const isOnlyPhone = phones.size === 1;
  noteWhoRides(world, ride, phone, isOnlyPhone);

  const isAlone = ride.partySize === 1 && !ride.exclusive;
  // Only a held fare can be paid without the driver.
  const canBoard = isAlone && ride.paymentStatus === 'HELD';
  const hasRidden = rodeAlong(ride, phone, vehicle);
  if (ride.status === 'MATCHED' && sent.autoBoardingDetection && hasRidden && canBoard) {
    boardPassenger(world, ride);
    headOnWith(world, ride);
  }
  if (ride.status !== 'PICKED_UP') return;
  // With two phones, the one that walks about may be at home while the passenger rides with the
  // other. So ask the passenger instead.
  const canClose = isAlone && isOnlyPhone && isFlexible(ride) && ride.paymentStatus === 'PAID';
  if (sent.autoDropoffDetection && canClose && timesSurelyAway >= CLOSED_AFTER) {
    completeRide(world, ride);
  } else if (timesAway >= SUGGESTED_AFTER && !ride.dropoffSuggestedAt) {
    world.rides.update(ride, { dropoffSuggestedAt: now });
  }
}

/** The phone's new position, and what its movement since the last one shows. */
function phoneFix(
  ride: Ride,
  vehicle: Fix | undefined,
  sent: Sent,
  at: number,
  last?: PhoneFix,
): PhoneFix {
  const { lat, lng, accuracy = null } = sent;
  const isResting = last !== undefined && distanceMeters(last.rest, sent) <= RESTING_METERS;
  const isBeside =
    !!vehicle &&
    ride.arrivedAt !== null &&
    distanceMeters(vehicle, sent) <= BESIDE_METERS + metersSince(vehicle.at, sent, at, last);
  return {
    lat,
    lng,
    at,
    accuracy,
    wasSure: last !== undefined && (last.wasSure || isPrecise(last)),
    rest: isResting ? last.rest : { lat, lng, since: at },
    besideSince: isBeside ? (last?.besideSince ?? { phone: { lat, lng }, vehicle }) : null,
  };
}

/**
 * Notes whether the passenger requested the ride for somebody else: then the first precise position
 * of their phone is far from the origin. It doesn't count once the passenger is aboard, since it
 * may arrive late. If the passenger has several phones, one near the origin is enough to rule this
 * out, because another may be at home.
 */
function noteWhoRides(world: World, ride: Ride, phone: PhoneFix, isOnlyPhone: boolean): void {
  if (!isPrecise(phone)) return;
  // After a restart, `isForOther` is still known, but not which phone's position it came from.
  const isFirst = !phone.wasSure && (ride.isForOther === null || !isOnlyPhone);
  const isFar = distanceMeters(ride.origin, phone) > APART_METERS;
  const isNews = isFirst && ride.status === 'MATCHED';
  const isForOther =
    !phone.besideSince && (isNews ? isFar && ride.isForOther !== false : ride.isForOther);
  if (isForOther !== ride.isForOther) world.rides.update(ride, { isForOther });
}

/**
 * Whether both the phone and the vehicle have moved away from the meeting point together. If only
 * the phone has, the passenger may have left in another vehicle. That one may drive beside the
 * ride's vehicle later, on the same avenue.
 */
const rodeAlong = ({ meetingPoint }: Ride, phone: PhoneFix, vehicle: Fix | undefined): boolean =>
  !!vehicle &&
  phone.besideSince !== null &&
  distanceMeters(phone.besideSince.vehicle, meetingPoint) <= SEEN_METERS &&
  distanceMeters(phone.besideSince.phone, phone) >= RIDDEN_METERS &&
  distanceMeters(phone.besideSince.vehicle, vehicle) >= RIDDEN_METERS;

/**
 * Whether the phone was certainly not in the vehicle. Each position may be off by twice its
 * reported accuracy. The vehicle also drives on between two positions: it may already be waiting at
 * the next traffic lights, with the passenger in it.
 */
function areApart(vehicle: Fix, sent: Sent, at: number): boolean {
  // A passenger who moves faster than walking speed is still in the vehicle, whose own position is
  // a little older.
  if ((sent.speed ?? 0) > FASTEST_WALK) return false;
  const between = Math.abs(at - vehicle.at);
  const driven = ((vehicle.speed ?? FASTEST_DRIVE) * between) / 1000;
  const unsure = 2 * ((vehicle.accuracy ?? 0) + (sent.accuracy ?? 0));
  return between <= FRESH_MS && distanceMeters(vehicle, sent) > AWAY_METERS + driven + unsure;
}

const tellsAll = ({ speed, accuracy }: Sent): boolean =>
  typeof accuracy === 'number' && typeof speed === 'number' && speed >= 0;

/**
 * How far the vehicle has driven since it sent its position, if the passenger is in it. Their phone
 * then moves at the vehicle's speed.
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
 * Whether the vehicle is certainly too far away for its passenger to have got on.
 *
 * - The passenger may be signed in on several phones, one of which may be at home. So all of them
 *   must be far from the vehicle.
 * - A phone without a precise position doesn't show where the passenger is, and neither does the
 *   phone of somebody who requested the ride for another person. These passengers count as waiting
 *   at the meeting point until the vehicle has come by.
 * - The driver may have reported their arrival while they were elsewhere. Until the vehicle has
 *   come by, nobody can be in it. So a phone that has stopped sending positions counts as still
 *   being at its last one.
 * - A vehicle that is at the end of its direction, or on its way back, has come by every meeting
 *   point.
 * - After a power cut, the passenger may already have ridden and got off, unless their phone is still
 *   where they waited.
 */
export function isElsewhere(world: World, ride: Ride): boolean {
  if (wereSilentTogether(world, ride) && !isStillThere(world, ride)) return false;
  const at = world.clock.now();
  const isAhead = isYetToCome(world, ride);
  const isFarFromStop = isAhead && isFarFrom(world, ride, { ...ride.meetingPoint, at });
  const phones = phonesOf(world, ride);
  if (ride.isForOther || phones.length === 0) return isFarFromStop;
  return phones.every((phone) =>
    isPrecise(phone) ? isFarFrom(world, ride, isAhead ? { ...phone, at } : phone) : isFarFromStop,
  );
}

/**
 * Whether a passenger's phone that is back after a power cut is still where they waited, so that they
 * can't have been driven.
 */
function isStillThere(world: World, ride: Ride): boolean {
  // A position is a little older than the call that brings it, which may be the phone's first one.
  const since = world.presence.reachedSince(ride.passengerId) - FRESH_MS;
  const phones = phonesOf(world, ride);
  const known = phones.filter((phone) => phone.at >= since && isPrecise(phone));
  const isThere = (phone: PhoneFix) =>
    [ride.origin, ride.meetingPoint].some((place) => distanceMeters(phone, place) <= APART_METERS);
  return !ride.isForOther && known.length > 0 && known.every(isThere);
}

/** Whether the driver has reported their arrival, but the vehicle hasn't come by yet. */
export function isYetToCome(world: World, ride: Ride): boolean {
  const unit = world.units.get(ride.unitId);
  const hasComeBy =
    unit !== undefined && (journeyOf(world, unit)?.isAtEnd || !hasPickupAhead(world, ride, unit));
  return ride.isArrivalFalse && !hasComeBy;
}
