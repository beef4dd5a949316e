import { distanceMeters, SLOWEST_DRIVE } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';
import type { DriverUnit } from '@/domain/units';

import type { Account } from '../accounts/account';
import { refuseFlood } from '../floods';
import { newId } from '../ids';
import { endJourney, journeyOf, mustBeEmpty } from '../journeys/journeys';
import type { LegalDocuments } from '../legal/documents';
import { notFound, notNow } from '../refusal';
import { followVehicle } from '../rides/approach';
import { findTrayecto } from '../town/trayectos';
import type { World } from '../world';
import { isPrecise, isVague, tellsNearby } from './accuracy';
import { addMove, isLeap } from './motion';
import { newWorkday } from './unit';
import type { Fix, Unit, Workday } from './unit';
import { isAtWheel } from './wheel';
import { activeMs, activeMsOfDay } from './workedTime';

/** A fix as a phone tells it. */
interface SentFix extends Point {
  heading?: number | null;
  speed?: number | null;
  accuracy?: number | null;
  capturedAt?: string;
  /** The session of the phone that sent the fix; the service itself has none. */
  sessionId?: string;
}

export function unitStatus({ workday, barred }: Unit): DriverUnit['status'] {
  if (workday) return workday.paused ? 'PAUSED' : 'ACTIVE';
  return barred ?? 'OFFLINE';
}

/** One of the driver's own units: others don't exist for them. */
export function ownUnit(world: World, driver: Account, unitId: string): Unit {
  const unit = world.units.get(unitId);
  if (unit && unit.driverId === driver.id) return unit;
  throw notFound('No encontramos esa unidad entre las tuyas.');
}

/** A day that runs goes on under the terms with which it began, with whoever is aboard. */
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
  // Written also when nothing changes: an older change that still waits on a phone must not undo this one.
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
  // The driver may have another screen open, and passengers see who is on the road.
  if (workday.paused !== paused) world.raise({ type: 'journey-changed', unit });
}

export function stopUnit(world: World, unit: Unit): void {
  if (!unit.workday) return;
  mustBeEmpty(world, unit, 'Completa los viajes activos antes de finalizar.');
  endJourney(world, unit);
  pauseUnit(world, unit);
  world.pastDays.add({ ...unit.workday, unitId: unit.id });
  world.units.update(unit, { workday: null });
  // Whoever waited for it today isn't woken by it tomorrow.
  for (const { id } of world.alertsForUnit(unit.id)) world.proximityAlerts.remove(id);
}

/**
 * Gives units their last places back after a restart: a parked phone sends no position, and its passengers
 * still wait for it.
 */
export function resumePlaces(world: World): void {
  for (const { id, workday } of world.units.all()) {
    const place = workday?.motion.lastPlace;
    if (place) world.fixes.set(id, { ...place, heading: 0, speed: 0 });
  }
}

/**
 * The one way in for positions, whoever sends them and however late. False for one from a phone that isn't
 * in the vehicle, and for one that is older than what is known already, not for the same one again; refused
 * while the unit isn't in service.
 */
export function recordFix(world: World, unit: Unit, sent: SentFix): boolean {
  const workday = needWorkday(unit);
  if (!isAtWheel(workday, sent)) return false;
  const now = world.clock.now();
  const captured = sent.capturedAt ? Date.parse(sent.capturedAt) : now;
  // A phone's clock may run ahead; passengers must never see a position from the future.
  const at = Number.isNaN(captured) ? now : Math.min(captured, now);
  const last = world.fixes.get(unit.id);
  const lastAt = last?.at ?? workday.motion.lastPlace?.at;
  // A last position in the future was dated before the machine's clock was put back, and doesn't count.
  if (lastAt && at <= lastAt && lastAt <= now) return at === lastAt;

  const fix: Fix = {
    lat: sent.lat,
    lng: sent.lng,
    heading: sent.heading ?? last?.heading ?? 0,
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
  const line = findTrayecto(unit.routeId)?.line ?? [];
  const isDetour = typeof journeyOf(world, unit)?.branchStopId === 'string';
  const motion = addMove(workday.motion, line, fix, isDetour);
  const { sessionId = workday.sessionId } = sent;
  world.units.update(unit, { workday: { ...workday, motion, sessionId } });
  if (tellsNearby(place)) followVehicle(world, unit, place);
  world.raise({ type: 'unit-moved', unit, fix: place });
  return true;
}

/** A vehicle whose phone tells no speed, or a negative one, may drive, unless it is still about where it was. */
function speedOf({ speed, ...place }: SentFix, at: number, last: Fix | undefined): number | null {
  if (typeof speed === 'number' && speed >= 0) return speed;
  const stands = last && distanceMeters(last, place) < (SLOWEST_DRIVE * (at - last.at)) / 1000;
  return stands ? 0 : null;
}

/**
 * Where the vehicle is by its last position and a new one, which may be so vague that the vehicle is still where it
 * was, or can't be there at all. The last one then keeps its time: it may itself be the wrong one, and only as it
 * grows old does the vehicle get away from it.
 */
function placeAfter(last: Fix, fix: Fix): Fix {
  if (!isVague(fix)) return fix;
  const { lat, lng, at } = last;
  if (distanceMeters(last, fix) <= (fix.accuracy ?? 0)) return { ...fix, lat, lng };
  return isLeap(last, fix) ? { ...fix, lat, lng, at } : fix;
}
