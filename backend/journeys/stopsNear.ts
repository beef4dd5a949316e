import { isCollectingAtPickup } from '@/domain/collecting';

import type { Ride } from '../rides/ride';
import { owesCash } from '../rides/rideMoney';
import { placeOnLine } from '../town/onLine';
import type { Unit } from '../units/unit';
import type { World } from '../world';
import type { Journey } from './journey';
import { directionOf, isQueueing, journeyOf } from './journeys';
import { isAtOnePlace, isOpen, nextStop, stopsOfUnit } from './stops';
import type { Stop } from './stops';

/**
 * This close to a stop, the driver gets no offers from elsewhere, because an open one covers the
 * stop's buttons.
 */
const QUIET_METERS = 300;
/** The same for a vehicle that queues where its line begins, and may stay there for long. */
export const BESIDE_METERS = 60;

export function isBusyAtStop(world: World, unit: Unit): boolean {
  const journey = journeyOf(world, unit);
  return journey !== undefined && stopsNear(world, unit, journey).length > 0;
}

/** The stops that keep the driver busy now. */
export function stopsNear(world: World, unit: Unit, journey: Journey): readonly Stop[] {
  const fix = world.fixes.get(unit.id);
  const stops = stopsOfUnit(world, unit);
  const next = nextStop(stops);
  if (!next || !fix) return [];
  const { alongMeters } = placeOnLine(directionOf(journey).line, fix);
  return stops.filter((stop) => {
    // Several passengers may wait where the vehicle has arrived, so look at all of them. The
    // distance counts, too, because the driver may have driven on without reporting anything.
    const isAwaited = stop.type === 'PICKUP' && stop.status === 'ARRIVED';
    const isNext = stop === next && isOpen(stop) && !stop.isFlexible;
    const meters = Math.abs(stop.along - alongMeters);
    if (!(isAwaited || isNext) || meters > QUIET_METERS) return false;
    return isAwaited || meters <= BESIDE_METERS || !isQueueing(world, journey);
  });
}

/**
 * Whether a passenger waits at the pickup to which the driver is on the way, so that the vehicle
 * halts there anyway. `stops` are those that keep the driver busy. If they have arrived at one, they
 * need its buttons first.
 */
export const isAtPickup = (stops: readonly Stop[], { meetingPoint }: Pick<Ride, 'meetingPoint'>) =>
  stops.length > 0 &&
  stops.every(
    (stop) =>
      stop.type === 'PICKUP' && stop.status === 'PENDING' && isAtOnePlace(stop, meetingPoint),
  );

/** Whether the driver is collecting fares, so that their app doesn't open any requests yet. */
export function isCollectingAtStop(world: World, unit: Unit): boolean {
  const fix = world.fixes.get(unit.id);
  const pickups = world
    .acceptedRides(unit.id)
    .filter((ride) => ride.boardedAt !== null && owesCash(ride))
    .map(({ meetingPoint }) => meetingPoint);
  return fix !== undefined && isCollectingAtPickup(fix, pickups);
}
