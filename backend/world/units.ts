import type { Point } from '@/domain/geometry';

import type { Account } from '../accounts/account';
import type { Vehicle } from '../drivers/driver';
import { newId } from '../ids';
import { notFound, notNow } from '../refusal';
import { findTrayecto } from '../town/trayectos';
import { addMove, newMotion } from './motion';
import type { Motion } from './motion';
import { followVehicle, ridesAboard } from './rides';
import type { World } from './world';

export interface Fix extends Point {
  heading: number;
  /** Metres per second. */
  speed: number;
  /** Metres; unknown on some phones. */
  accuracy: number | null;
  at: number;
}

/** A fix as a phone tells it. */
export interface SentFix extends Point {
  heading?: number | null;
  speed?: number | null;
  accuracy?: number | null;
  capturedAt?: string;
}

export interface Unit extends Vehicle {
  id: string;
  code: string;
  type: 'CARRO_PUESTO' | 'BUSETA' | 'VAN' | 'AUTOBUS';
  driverId: string;
  routeId: string | null;
  /** Why the unit can't work at all, or null. */
  barred: 'PENDING' | 'BLOCKED' | null;
  /** From its start to its stop. */
  workday: Workday | null;
  /** Oldest first. */
  pastDays: Workday[];
  fix: Fix | null;
}

export interface Workday {
  id: string;
  startedAt: number;
  paused: boolean;
  /** The last start, pause or resume. */
  changedAt: number;
  /** Time not paused, up to `changedAt`. */
  activeMs: number;
  motion: Motion;
}

export interface Incident {
  id: string;
  unitId: string;
  routeId: string | null;
  type: string;
  severity: 'HIGH' | 'MEDIUM';
  note: string;
  point: Point | null;
  at: number;
}

export type UnitStatus = 'ACTIVE' | 'PAUSED' | 'OFFLINE' | 'PENDING' | 'BLOCKED';

export function unitStatus({ workday, barred }: Unit): UnitStatus {
  if (workday) return workday.paused ? 'PAUSED' : 'ACTIVE';
  return barred ?? 'OFFLINE';
}

export const unitsOf = (world: World, driverId: string): Unit[] =>
  [...world.units.values()].filter((unit) => unit.driverId === driverId);

/** One of the driver's own units: others don't exist for them. */
export function ownUnit(world: World, driver: Account, unitId: string): Unit {
  const unit = world.units.get(unitId);
  if (unit && unit.driverId === driver.id) return unit;
  throw notFound('No encontramos esa unidad entre las tuyas.');
}

export function startUnit(world: World, unit: Unit, routeId: string, sent: SentFix): Workday {
  if (!findTrayecto(routeId)) throw notFound('No encontramos ese trayecto.');
  if (unit.workday) {
    if (unit.routeId === routeId) return unit.workday;
    throw notNow('Tu unidad ya está trabajando en otro trayecto.');
  }
  if (unit.barred) throw notNow('Esta unidad todavía no está habilitada para trabajar.');
  if (unitsOf(world, unit.driverId).some((other) => other.workday)) {
    throw notNow('Ya tienes otra unidad en servicio. Finaliza su jornada primero.');
  }
  const now = world.clock.now();
  unit.routeId = routeId;
  unit.fix = null;
  unit.workday = {
    id: newId('jornada'),
    startedAt: now,
    paused: false,
    changedAt: now,
    activeMs: 0,
    motion: newMotion(),
  };
  recordFix(world, unit, sent);
  return unit.workday;
}

export function pauseUnit(world: World, unit: Unit, at?: number): void {
  setPaused(world, unit, true, at);
}

export function resumeUnit(world: World, unit: Unit, at?: number): void {
  setPaused(world, unit, false, at);
}

function setPaused(world: World, unit: Unit, paused: boolean, at = world.clock.now()): void {
  const { workday } = unit;
  if (!workday) throw notNow('Tu unidad no está en servicio.');
  if (workday.paused === paused) return;
  workday.activeMs = activeMs(workday, at);
  workday.changedAt = at;
  workday.paused = paused;
}

export function stopUnit(world: World, unit: Unit): void {
  if (!unit.workday) return;
  if (ridesAboard(world, unit).length > 0) {
    throw notNow('Completa los viajes activos antes de finalizar.');
  }
  pauseUnit(world, unit);
  unit.pastDays.push(unit.workday);
  unit.workday = null;
}

const activeMs = ({ activeMs, paused, changedAt }: Workday, at: number) =>
  activeMs + (paused ? 0 : Math.max(0, at - changedAt));

/**
 * The one way in for positions, whoever sends them and however late. False for one that is older than
 * what is known already; refused while the unit isn't in service.
 */
export function recordFix(world: World, unit: Unit, sent: SentFix): boolean {
  if (!unit.workday) throw notNow('Tu unidad no está en servicio.');
  const now = world.clock.now();
  const captured = sent.capturedAt ? Date.parse(sent.capturedAt) : now;
  // A phone's clock may run ahead; passengers must never see a position from the future.
  const at = Number.isNaN(captured) ? now : Math.min(captured, now);
  if (unit.fix && at <= unit.fix.at) return false;

  const last = unit.fix;
  unit.fix = {
    lat: sent.lat,
    lng: sent.lng,
    heading: sent.heading ?? last?.heading ?? 0,
    speed: Math.max(0, sent.speed ?? 0),
    accuracy: sent.accuracy ?? null,
    at,
  };
  addMove(unit.workday.motion, findTrayecto(unit.routeId)?.line ?? [], last, unit.fix);
  followVehicle(world, unit, unit.fix);
  world.raise({ type: 'unit-moved', unit });
  return true;
}

interface Report extends Partial<Point> {
  type: string;
  severity: Incident['severity'];
  note?: string;
}

/** A report that waited on the phone keeps its id and time, and counts once. */
export function reportIncident(
  world: World,
  unit: Unit,
  { type, severity, note = '', lat, lng }: Report,
  { id = newId('incidencia'), at = world.clock.now() }: { id?: string; at?: number } = {},
): void {
  if (world.incidents.some((incident) => incident.id === id)) return;
  const point = lat !== undefined && lng !== undefined ? { lat, lng } : null;
  const { routeId } = unit;
  world.incidents.push({ id, unitId: unit.id, routeId, type, severity, note, point, at });
}
