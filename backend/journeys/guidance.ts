import { distanceMeters } from '@/domain/geometry';
import type { RepositionGuidance } from '@/domain/journeys';

import { iso } from '../clock';
import { newId } from '../ids';
import { notNow } from '../refusal';
import { isOpen } from '../reservations/reservation';
import { directionOfRide } from '../rides/ride';
import { placeOnLine } from '../town/onLine';
import { wholeMinutes } from '../town/roads';
import { opposite } from '../town/trayectos';
import type { TownDirection } from '../town/trayectos';
import { driveTimeOf } from '../tracking/pace';
import type { Unit } from '../units/unit';
import type { World } from '../world';
import { canTakeOffers } from './availability';
import type { JourneyMoment } from './journey';
import {
  directionOf,
  isInZone,
  journeyOf,
  momentOf,
  mustBeEmpty,
  needJourney,
  turn,
} from './journeys';
import { countDemand, demandOf } from './workZones';

const IDLE_MS = 90_000;
const OFFERED_MS = 120_000;
const RELEASED_MS = 300_000;
/**
 * About as long as it takes to drive to the other end and back. Drivers aren't sent there shortly
 * before a reserved ride that they have accepted.
 */
const PROMISED_MS = 30 * 60_000;

/**
 * Advises a driver without passengers to serve the other direction if it lacks seats. The driver
 * goes to its beginning first, where the journey turns.
 */
export function updateGuidance(world: World, unit: Unit): void {
  const journey = journeyOf(world, unit);
  const back = journey && opposite(directionOf(journey));
  if (!journey || !back) return;
  const now = world.clock.now();
  const moment = momentOf(world, journey);
  const { guidance } = moment;
  const isFree = unit.workday?.paused === false && world.acceptedRides(unit.id).length === 0;
  const isIdle = isFree && canTakeOffers(world, unit) && moment.offers.length === 0;
  moment.idleSince = isIdle ? (moment.idleSince ?? now) : null;

  if (guidance?.status === 'REPOSITIONING') {
    const start = back.line[0];
    const fix = world.fixes.get(unit.id);
    const isThere = fix && isInZone(start, fix);
    // A request that is only offered changes nothing, since the driver may not accept it.
    if (!isFree) endGuidance(world, unit, moment);
    else if (isThere) turn(world, unit, journey, back.zoneId);
    return;
  }
  const isWanted = () =>
    demandOf(world, back).vehiclesNeeded > 0 && !isAwaited(world, unit, directionOf(journey));
  if (guidance) {
    // Don't send anybody across the town for passengers who have found another vehicle in the
    // meantime.
    if (!isIdle || guidance.expiresAt <= now || !isWanted()) endGuidance(world, unit, moment);
    return;
  }
  const isDue = moment.idleSince !== null && now - moment.idleSince >= IDLE_MS;
  if (!isDue || moment.noGuidanceUntil > now) return;
  if (!isWanted()) return;
  moment.guidance = { batchId: newId('guia'), status: 'OFFERED', expiresAt: now + OFFERED_MS };
  world.raise({ type: 'journey-changed', unit });
}

/** Whether the unit's driver has accepted a reserved ride that begins soon in this direction. */
export function isAwaited(world: World, { driverId }: Unit, { id }: TownDirection): boolean {
  const soon = world.clock.now() + PROMISED_MS;
  return world
    .reservationsOfDriver(driverId)
    .some(
      (each) => isOpen(each) && each.scheduledAt <= soon && directionOfRide(each.wishes)?.id === id,
    );
}

/** Ends the advice. New advice may follow after a while. */
function endGuidance(world: World, unit: Unit, moment: JourneyMoment): void {
  moment.noGuidanceUntil = world.clock.now() + RELEASED_MS;
  moment.guidance = null;
  world.raise({ type: 'journey-changed', unit });
}

export function acceptGuidance(world: World, unit: Unit, batchId?: string): void {
  mustBeEmpty(world, unit, 'Completa los viajes activos antes de cambiar de sentido.');
  const journey = needJourney(world, unit);
  const { guidance } = momentOf(world, journey);
  const isMeant = guidance && (!batchId || guidance.batchId === batchId);
  if (isMeant && guidance.status === 'REPOSITIONING') return;
  // Another driver may have accepted the same advice a moment ago, so count again.
  const back = opposite(directionOf(journey));
  if (!isMeant || !back || countDemand(world, back).vehiclesNeeded === 0) {
    throw notNow('La recomendación cambió. Kelto está calculando otra.');
  }
  guidance.status = 'REPOSITIONING';
  world.raise({ type: 'journey-changed', unit });
}

export function releaseGuidance(world: World, unit: Unit): void {
  const journey = journeyOf(world, unit);
  const moment = journey && momentOf(world, journey);
  if (moment?.guidance) endGuidance(world, unit, moment);
}

export function guidanceRecord(world: World, unit: Unit): RepositionGuidance | object {
  const journey = journeyOf(world, unit);
  const guidance = journey && momentOf(world, journey).guidance;
  const direction = journey && directionOf(journey);
  const back = direction && opposite(direction);
  if (!guidance || !back || !direction) return {};
  const fix = world.fixes.get(unit.id);
  const start = back.line[0];
  const metersLeft = fix
    ? direction.lengthMeters - placeOnLine(direction.line, fix).alongMeters
    : 0;
  // A unit that has left its line may be further away than its place on the line.
  const meters = fix && start ? Math.max(metersLeft, distanceMeters(fix, start)) : 0;
  const { requestCount, waitingSeats, interestSeats, vehiclesNeeded } = demandOf(world, back);
  const record: RepositionGuidance = {
    batchId: guidance.batchId,
    status: guidance.status,
    expiresAt: iso(guidance.expiresAt),
    originZone: { id: direction.zoneId, name: direction.toward },
    targetZone: { id: back.zoneId, name: back.toward },
    etaMinutes: wholeMinutes(driveTimeOf(world, unit, direction)(meters)),
    distanceKm: Math.round(meters / 100) / 10,
    waitingRequests: Math.max(requestCount, 1),
    waitingSeats: waitingSeats + interestSeats,
    vehiclesNeeded,
  };
  return record;
}
