import { distanceMeters, SLOWEST_DRIVE } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';
import type { DriverUnit } from '@/domain/units';

import type { Account } from '../accounts/account';
import { refuseFlood } from '../floods';
import { newId } from '../ids';
import { endJourney, followLine, joinLine, journeyOf, mustBeEmpty } from '../journeys/journeys';
import type { LegalDocuments } from '../legal/documents';
import { notFound, notNow } from '../refusal';
import { followVehicle } from '../rides/approach';
import { directionsOf, findTrayecto } from '../town/trayectos';
import type { World } from '../world';
import { isPrecise, isVague, tellsNearby } from './accuracy';
import { addMove, isLeap } from './motion';
import { newWorkday } from './unit';
import type { Fix, Unit, Workday } from './unit';
import { isAtWheel } from './wheel';
import { activeMs, activeMsOfDay } from './workedTime';

/** A position as a phone sends it. */
interface SentFix extends Point {
  heading?: number | null;
  speed?: number | null;
  accuracy?: number | null;
  capturedAt?: string;
  /**
   * The session of the phone that sent the position. Missing if it comes from the service itself.
   */
  sessionId?: string;
}

export function unitStatus({ workday, barred }: Unit): DriverUnit['status'] {
  if (workday) return workday.paused ? 'PAUSED' : 'ACTIVE';
  return barred ?? 'OFFLINE';
}

/** Finds one of the driver's own units. For the driver, other units don't exist. */
export function ownUnit(world: World, driver: Account, unitId: string): Unit {
  const unit = world.units.get(unitId);
  if (unit && unit.driverId === driver.id) return unit;
  throw notFound('No encontramos esa unidad entre las tuyas.');
}

/**
 * Requires the latest terms, except during a workday. That goes on under the terms with which it
 * began, since passengers may be aboard.
 */
export function requireTerms(legal: LegalDocuments, driver: Account, unit: Unit): void {
  if (!unit.workday) legal.require(driver.accepted, 'DRIVER_TERMS');
}

export function startUnit(world: World, unit: Unit, routeId: string, sent: SentFix): Workday {
  if (!findTrayecto(routeId)) throw notFound('No encontramos ese trayecto.');
  if (unit.workday) {
    if (unit.routeId === routeId) return unit.workday;
    throw notNow('Tu unidad ya está trabajando en otro trayecto.');
  }
  if (unit.barred) throw notNow('Esta unidad todavía no está habilitada para trabajar.');
  if (world.unitsOfDriver(unit.driverId).some((other) => other.workday)) {
    throw notNow('Ya tienes otra unidad en servicio. Finaliza su jornada primero.');
  }
  refuseFlood(world, unit.driverId, 'workday');
  const now = world.clock.now();
  const workday = newWorkday({ id: newId('jornada'), startedAt: now, changedAt: now });
  world.fixes.delete(unit.id);
  world.otherPhones.delete(unit.id);
  world.formerPhones.delete(unit.id);
  world.units.update(unit, { routeId, workday });
  recordFix(world, unit, sent);
  return workday;
}

export function needWorkday({ workday }: Unit): Workday {
  if (workday) return workday;
  throw notNow('Tu unidad no está en servicio.');
}

export function pauseUnit(world: World, unit: Unit, at?: number): void {
  setPaused(world, unit, true, at);
}

export function resumeUnit(world: World, unit: Unit, at?: number): void {
  setPaused(world, unit, false, at);
}

function setPaused(world: World, unit: Unit, paused: boolean, at = world.clock.now()): void {
  const workday = needWorkday(unit);
  // Save this even if nothing changes, so that an older change that still waits on a phone can't
  // undo it.
  world.units.update(unit, {
    workday: {
      ...workday,
      activeMs: activeMs(workday, at),
      activeMsOfDay: activeMsOfDay(workday, at),
      silences: workday.silences.filter(({ until }) => until === null || until > at),
      changedAt: at,
      paused,
    },
  });
  // Update the driver's other screens, and the map, on which passengers only see units that aren't
  // paused.
  if (workday.paused !== paused) world.raise({ type: 'journey-changed', unit });
}

export function stopUnit(world: World, unit: Unit): void {
  if (!unit.workday) return;
  mustBeEmpty(world, unit, 'Completa los viajes activos antes de finalizar.');
  endJourney(world, unit);
  pauseUnit(world, unit);
  world.pastDays.add({ ...unit.workday, unitId: unit.id });
  world.units.update(unit, { workday: null });
  endAlerts(world, unit);
}

/**
 * Removes the alerts for a unit that isn't coming, so that it doesn't wake anybody tomorrow who
 * waited for it today.
 */
export function endAlerts(world: World, unit: Unit): void {
  for (const { id, accountId } of world.alertsForUnit(unit.id)) {
    world.proximityAlerts.remove(id);
    world.raise({ type: 'unit-gone', accountId, unit });
  }
}

/**
 * Restores the last positions of all units after a restart. A parked phone sends none, while
 * passengers may still be waiting for the unit.
 */
export function resumePlaces(world: World): void {
  for (const unit of world.units.all()) {
    const place = unit.workday?.motion.lastPlace;
    if (!place) continue;
    world.fixes.set(unit.id, { ...place, heading: 0, speed: 0 });
    joinLine(world, unit);
  }
}

/**
 * Records a unit's position, whoever sends it and however late. Returns false if the phone isn't in
 * the vehicle, or if the position is older than the last one. If the last one is sent again, it
 * returns true. Fails while the unit isn't at work.
 */
export function recordFix(world: World, unit: Unit, sent: SentFix): boolean {
  const workday = needWorkday(unit);
  if (!isAtWheel(workday, sent)) return false;
  const now = world.clock.now();
  const captured = sent.capturedAt ? Date.parse(sent.capturedAt) : now;
  // A phone's clock may be ahead, but passengers must never see a position from the future.
  const at = Number.isNaN(captured) ? now : Math.min(captured, now);
  const last = world.fixes.get(unit.id);
  const lastAt = last?.at ?? workday.motion.lastPlace?.at;
  // If the last position is in the future, the machine's clock has been set back since, and it
  // doesn't count.
  if (lastAt && at <= lastAt && lastAt <= now) return at === lastAt;

  const fix: Fix = {
    lat: sent.lat,
    lng: sent.lng,
    heading: knownHeading(sent) ?? last?.heading ?? 0,
    speed: speedOf(sent, at, last),
    accuracy: sent.accuracy ?? null,
    at,
  };
  const lastSure = last && isPrecise(last) ? last : last?.lastSure;
  if (lastSure && !isPrecise(fix)) {
    fix.lastSure = { lat: lastSure.lat, lng: lastSure.lng, at: lastSure.at };
  }
  const place = last ? placeAfter(last, fix) : fix;
  world.fixes.set(unit.id, place);
  followLine(world, unit, place, last);
  const isDetour = typeof journeyOf(world, unit)?.branchStopId === 'string';
  const motion = addMove(workday.motion, directionsOf(unit.routeId), fix, isDetour);
  const { sessionId = workday.sessionId } = sent;
  world.units.update(unit, { workday: { ...workday, motion, sessionId } });
  if (tellsNearby(place)) followVehicle(world, unit, place);
  world.raise({ type: 'unit-moved', unit, fix: place });
  return true;
}

/** Drivers' phones send 0 for an unknown heading, which would turn a standing vehicle north. */
const knownHeading = ({ heading, speed }: SentFix) =>
  heading === 0 && (speed ?? 0) < SLOWEST_DRIVE ? null : heading;

/**
 * The speed that the phone reports. If it reports none or a negative one, this is 0 if the vehicle
 * has hardly moved since its last position, and otherwise null.
 */
function speedOf({ speed, ...place }: SentFix, at: number, last: Fix | undefined): number | null {
  if (typeof speed === 'number' && speed >= 0) return speed;
  const stands = last && distanceMeters(last, place) < (SLOWEST_DRIVE * (at - last.at)) / 1000;
  return stands ? 0 : null;
}

/**
 * Where the vehicle is, judging by its last position and a new one. If the new one is so vague that
 * the vehicle may not have moved, the place stays the same. It also stays the same if a vague one
 * is further away than the vehicle can have come. Then it keeps its time, too: the last position
 * may itself be the wrong one, and the older it gets, the further the vehicle may have come.
 */
function placeAfter(last: Fix, fix: Fix): Fix {
  if (!isVague(fix)) return fix;
  const { lat, lng, at } = last;
  if (distanceMeters(last, fix) <= (fix.accuracy ?? 0)) return { ...fix, lat, lng };
  return isLeap(last, fix) ? { ...fix, lat, lng, at } : fix;
}
