import type { UnitOperation } from '@/domain/journeys';

import { iso } from '../clock';
import { isCreditBlocked } from '../finance/credit';
import { findTrayecto } from '../town/trayectos';
import { isVague } from '../units/accuracy';
import { motionStats, newMotion } from '../units/motion';
import type { Unit } from '../units/unit';
import { unitRecord } from '../units/unitRecord';
import type { World } from '../world';
import { directionOf, journeyOf } from './journeys';
import { updateOffers } from './offers';
import { seatsOf, seatsToReserve } from './seats';
import { corridorId } from './workZones';

const FRESH_MS = 30_000;
const WEAK_MS = 90_000;
const AWAY_MS = 60_000;

/** What the operation screen shows about a unit besides its journey. */
export function operationRecord(world: World, unit: Unit, sessionId: string): UnitOperation {
  const { workday } = unit;
  const journey = journeyOf(world, unit);
  const offers = updateOffers(world, unit);
  const trayecto = findTrayecto(unit.routeId);
  const updatedAt = world.clock.iso();
  const seats = journey
    ? seatsOf(world, journey)
    : { seatsAvailable: unit.capacity, seatCapacity: unit.capacity, occupiedSeats: 0 };
  return {
    unit: unitRecord(world, unit),
    session: workday && { id: workday.id },
    gps: gpsOf(world, unit, sessionId),
    keltoMotion: motionStats(workday?.motion ?? newMotion()),
    receivingBlocked:
      world.acceptedRides(unit.id).length === 0 && isCreditBlocked(world, unit.driverId),
    keltoLive: {
      active: journey !== undefined,
      status: !journey ? 'OFFLINE' : workday?.paused ? 'PAUSED' : 'ACTIVE',
      journeyId: journey?.id ?? null,
      routeId: trayecto?.id ?? null,
      routeCode: trayecto?.code ?? null,
      corridorId: journey ? corridorId(directionOf(journey)) : null,
      compatibleRequests: offers.length,
      compatibleSeats: journey
        ? offers.reduce((sum, ride) => sum + seatsToReserve(ride, journey), 0)
        : 0,
      reservedForThisJourney: journey ? seatsOf(world, journey).reservedSeats : 0,
      seatsAvailable: seats.seatsAvailable,
      seatCapacity: seats.seatCapacity,
      occupiedSeats: seats.occupiedSeats,
      manualFull: journey?.manualFull ?? false,
      updatedAt,
    },
    updatedAt,
  };
}

function openedAtOf(world: World, sessionId: string): number {
  const now = world.clock.now();
  const last = world.operationScreens.get(sessionId);
  return last && now - last.readAt < AWAY_MS ? last.openedAt : now;
}

/**
 * Notes that the operation screen is open, and returns since when. It is recognised by its calls
 * for the list of offers, which no other screen loads.
 */
export function noteOperationScreen(world: World, sessionId: string): number {
  const openedAt = openedAtOf(world, sessionId);
  world.operationScreens.set(sessionId, { openedAt, readAt: world.clock.now() });
  return openedAt;
}

/**
 * How good the unit's position is. A phone that stands still or is on a break sends none, which
 * doesn't mean that its signal is lost. So the signal counts as lost only some time after the
 * operation screen was opened or the break ended.
 */
function gpsOf(world: World, unit: Unit, sessionId: string): UnitOperation['gps'] {
  const now = world.clock.now();
  const fix = world.fixes.get(unit.id);
  const age = fix ? now - fix.at : Infinity;
  const healthy = age <= FRESH_MS && !(fix && isVague(fix));
  const { paused = false, changedAt = 0 } = unit.workday ?? {};
  // Report no lost signal during a break, because the driver's phone still shows this answer when
  // the break ends.
  const awaitedSince = paused ? now : Math.max(openedAtOf(world, sessionId), changedAt);
  const weak = !healthy && Math.min(age, now - awaitedSince) <= WEAK_MS;
  return { healthy, weak, lastAt: fix ? iso(fix.at) : null };
}
