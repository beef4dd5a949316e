import { arrivalMinutes } from '@/domain/arrival';
import { distanceMeters } from '@/domain/geometry';
import type { NextInterest } from '@/domain/rides';

import { liveRideOf } from '../rides/ownRides';
import { placeOnLine } from '../town/onLine';
import { walkingWay } from '../town/roads';
import { directionsOf, directionToZone } from '../town/trayectos';
import type { Unit } from '../units/unit';
import type { World } from '../world';
import { COMPATIBLE_METERS } from './approach';
import { nextFor, secondsUntil } from './coming';
import type { Waiting } from './coming';
import { NEW_INTEREST } from './interest';
import type { Interest } from './interest';
import { firstInReach } from './reach';
import { isUnsure, metersAhead, sightOf, unitsInSight } from './sight';
import type { Sighting } from './sight';

export const alertId = (accountId: string, unitId: string) => `${accountId}-${unitId}`;

export function interestOf(world: World, accountId: string): Interest | undefined {
  const interest = world.interests.get(accountId);
  return interest && isCurrent(world, interest) ? interest : undefined;
}

/** Notes that a passenger wants the next vehicle. This replaces what they wanted before. */
export function postInterest(world: World, wanted: Omit<Interest, 'unitId'>): Interest {
  world.interests.remove(wanted.id);
  const interest = world.interests.add({ ...NEW_INTEREST, ...wanted });
  forgetInTime(world, interest);
  return interest;
}

/**
 * Removes an interest when it expires, and tells the passenger if no vehicle is coming. Each time a
 * vehicle moves, all interests are checked, so none may stay for ever.
 */
export function forgetInTime(world: World, interest: Interest): void {
  const { clock, interests } = world;
  const { id, expiresAt } = interest;
  clock.after(expiresAt - clock.now(), () => {
    if (interests.get(id) !== interest) return;
    interests.remove(id);
    if (!interest.unitId) world.raise({ type: 'interest-over', accountId: id });
  });
}

export const interestsFor = (world: World, zoneId: string): Interest[] =>
  world.interestsInZone(zoneId).filter((interest) => isCurrent(world, interest));

/** Whether the passenger still wants the next vehicle. If they have a ride, they need no other. */
const isCurrent = (world: World, { id, expiresAt }: Interest) =>
  expiresAt > world.clock.now() && !liveRideOf(world, id);

export function interestRecord({ zoneId, unitId, ...interest }: Interest): NextInterest {
  const { lat, lng, seats, comfort, expiresAt } = interest;
  return {
    routeId: directionToZone(zoneId)?.trayecto.id ?? '',
    targetZoneId: zoneId,
    lat,
    lng,
    seats,
    comfort,
    expiresAt,
    ...(unitId && { unitId }),
    notified: unitId !== null,
  };
}

/** Looks for a suitable vehicle at once, without waiting until one moves. */
export function lookForUnit(world: World, interest: Interest): void {
  const waiting = waitingOf(interest);
  if (!waiting) return;
  const others = unitsInSight(world, waiting.direction.trayecto.id).filter(
    (sighting) => isOther(interest, sighting.unit) && !isUnsure(world, sighting),
  );
  const { direction } = waiting;
  const { point } = placeOnLine(direction.line, interest);
  const walkSeconds = walkingWay(interest, point).seconds;
  const walker = { direction, point, walkSeconds };
  const next = firstInReach(world, others, walker, (some) => nextFor(world, some, waiting));
  if (!next) return;
  world.interests.update(interest, { unitId: next.sighting.unit.id });
  world.raise({
    type: 'unit-approaching',
    accountId: interest.id,
    direction,
    minutes: arrivalMinutes(next.seconds),
    isInReach: next.isInReach,
  });
}

function waitingOf(interest: Interest): Waiting | undefined {
  const { zoneId, seats: partySize, comfort } = interest;
  const direction = directionToZone(zoneId);
  return direction && { direction, point: interest, partySize, exclusive: false, comfort };
}

/** Whether the unit is neither the passenger's own nor the one that they have just given up. */
const isOther = ({ id, excludeUnitId }: Interest, unit: Unit): boolean =>
  unit.id !== excludeUnitId && unit.driverId !== id;

/**
 * Finds another vehicle for the passengers who are waiting for this one, if it has filled up, has
 * driven past them or is gone.
 */
export function leaveUnit(world: World, unit: Unit): void {
  const interests = world.interestsInUnit(unit.id);
  if (interests.length === 0) return;
  const sighting = sightOf(world, unit);
  for (const interest of interests) {
    if (sighting && isStillComing(world, sighting, interest)) continue;
    world.interests.update(interest, { unitId: null });
    lookForUnit(world, interest);
  }
}

/**
 * A vehicle that was found may be this much further away than one that still has to be found, and
 * this far past the passenger. Otherwise, a vehicle that waits at the limit, or stops there and
 * drives on, would be lost and found again and again.
 */
const SLACK_METERS = 110;

function isStillComing(world: World, sighting: Sighting, interest: Interest): boolean {
  const direction = directionToZone(interest.zoneId);
  const hasRoom = sighting.seatsAvailable >= interest.seats;
  if (!direction || !hasRoom || isUnsure(world, sighting)) return false;
  const isThatWay = sighting.direction.id === direction.id;
  const isBeside = isThatWay && metersAhead(sighting, interest) >= -SLACK_METERS;
  const place = { direction, point: interest };
  return isBeside || secondsUntil(world, sighting, place, SLACK_METERS) !== null;
}

/** Notifies the passengers who wait for a vehicle that this one is coming, or is near. */
export function followUnit(world: World, unit: Unit): void {
  const alerts = world.alertsForUnit(unit.id);
  if (alerts.length === 0 && world.interests.size === 0) return;
  const sighting = sightOf(world, unit);
  if (!sighting || isUnsure(world, sighting)) return;

  for (const alert of alerts) {
    // Measure from where the trayecto passes the passenger. To a home further away than the radius,
    // the vehicle would never come near. On its way round a district, it may pass them long before.
    const { radiusMeters } = alert;
    const { point, offMeters } = placeOnLine(sighting.direction.line, alert);
    const isNear =
      offMeters <= COMPATIBLE_METERS &&
      distanceMeters(point, sighting.fix) <= radiusMeters &&
      metersAhead(sighting, alert) <= 2 * radiusMeters;
    const place = { direction: sighting.direction, point: alert };
    if (!isNear || secondsUntil(world, sighting, place) === null) continue;
    world.proximityAlerts.remove(alert.id);
    world.raise({ type: 'unit-near', accountId: alert.accountId, unit });
  }
  announce(world, sighting);
}

/** Notifies the passengers who wait for the next vehicle that this one is coming. */
export function announce(world: World, sighting: Sighting): void {
  for (const { zoneId } of directionsOf(sighting.direction.trayecto.id)) {
    for (const interest of interestsFor(world, zoneId)) {
      if (interest.unitId || !isOther(interest, sighting.unit)) continue;
      const waiting = waitingOf(interest);
      if (waiting && nextFor(world, [sighting], waiting)) lookForUnit(world, interest);
    }
  }
}
