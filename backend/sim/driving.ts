import { distanceMeters, headingDegrees, pointAlong } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';

import { isOffLine, placeOnLine } from '../town/onLine';
import type { OnLine } from '../town/onLine';
import { drivingWay } from '../town/roads';
import { townPace, waitMs } from '../town/townLife';
import { opposite } from '../town/trayectos';
import type { TownDirection } from '../town/trayectos';
import type { Unit } from '../units/unit';
import type { World } from '../world';
import { inTurn } from './drivers';
import type { Detour, Vehicle } from './vehicle';
import { Waits } from './waits';

/** A place where the vehicle is expected. */
export interface Call extends OnLine {
  direction: TownDirection;
}

const REST_SECONDS = 20;
/**
 * The longest time that a vehicle moves at once, so that it doesn't jump after the machine was
 * asleep.
 */
const LONGEST_MOVE_MS = 10_000;
/** Up to this distance two places count as the same. */
const THERE_METERS = 3;
/** Share of a simulated vehicle's seats that are taken when it sets out. */
const TAKEN = [0, 0.25, 0.75];

export function newVehicle(
  world: World,
  unit: Unit,
  place: { direction: TownDirection; along: number; row: number },
): Vehicle {
  const { direction, along, row } = place;
  const movedAt = world.clock.now();
  const atFirst = { detour: null, restsUntil: null, movedAt, waits: new Waits(world) };
  return { unit, direction, along, ...newLeg(unit, row), ...atFirst };
}

const newLeg = (unit: Unit, legs: number) => ({
  legs,
  journeyId: `vuelta-${unit.id}-${legs}`,
  seatsTaken: Math.floor(unit.capacity * inTurn(TAKEN, legs)),
});

/**
 * Moves the vehicle on by the time that has passed, towards the next place where it is expected.
 * Returns true once it is there. It stays until it is expected somewhere else.
 */
export function drive(world: World, vehicle: Vehicle, call: Call | undefined): boolean {
  const now = world.clock.now();
  const seconds = Math.min(Math.max(0, now - vehicle.movedAt), LONGEST_MOVE_MS) / 1000;
  vehicle.movedAt = now;
  const before = placeOf(vehicle);
  if (vehicle.detour) followDetour(world, vehicle, seconds, call);
  else if (call && !isAhead(vehicle, call)) leaveLine(world, vehicle, call, call.direction);
  else followLine(world, vehicle, seconds, call);
  showPlace(world, vehicle, before);
  return call !== undefined && isAt(vehicle, call);
}

function isAt({ detour, direction, along }: Vehicle, call: Call): boolean {
  if (detour) return hasEnded(detour) && distanceMeters(detour.to, call) <= THERE_METERS;
  const foot = placeOnLine(call.direction.line, call);
  const isOnLine = !isOffLine(foot) && call.direction.id === direction.id;
  return isOnLine && Math.abs(foot.alongMeters - along) <= THERE_METERS;
}

const hasEnded = ({ way, seconds }: Detour) => seconds >= way.seconds;

export function placeOf({ detour, direction, along }: Vehicle): Point {
  if (!detour) return pointAlong(direction.line, along);
  if (hasEnded(detour)) return detour.to;
  let rest = detour.seconds;
  for (const { line, meters, seconds } of detour.way.stretches) {
    if (rest <= seconds) return pointAlong(line, seconds ? (rest / seconds) * meters : 0);
    rest -= seconds;
  }
  return detour.to;
}

/** Whether the vehicle will still pass this place on its line, or the turn that leads to it. */
function isAhead(vehicle: Vehicle, call: Call): boolean {
  if (call.direction.id !== vehicle.direction.id) return false;
  const foot = placeOnLine(call.direction.line, call);
  const meters = foot.alongMeters - vehicle.along;
  return meters >= -THERE_METERS && (!isOffLine(foot) || meters > THERE_METERS);
}

function followLine(world: World, vehicle: Vehicle, seconds: number, call?: Call): void {
  const now = world.clock.now();
  if (vehicle.restsUntil !== null && !call) {
    if (now >= vehicle.restsUntil) turnRound(vehicle);
    return;
  }
  vehicle.restsUntil = null;
  const end = vehicle.direction.lengthMeters;
  const aim = call ? placeOnLine(vehicle.direction.line, call).alongMeters : end;
  const reached = vehicle.along + townPace(world.life) * seconds;
  vehicle.along = Math.min(end, Math.max(vehicle.along, Math.min(aim, reached)));
  if (!call && vehicle.along >= end) vehicle.restsUntil = now + waitMs(world.life, REST_SECONDS);
}

function turnRound(vehicle: Vehicle): void {
  const direction = opposite(vehicle.direction) ?? vehicle.direction;
  const leg = newLeg(vehicle.unit, vehicle.legs + 1);
  Object.assign(vehicle, leg, { direction, along: 0, restsUntil: null });
}

function leaveLine(
  world: World,
  vehicle: Vehicle,
  to: OnLine,
  direction = vehicle.direction,
): void {
  const way = drivingWay(world.life, placeOf(vehicle), to);
  const along = placeOnLine(direction.line, to).alongMeters;
  const detour = { way, to, seconds: 0 };
  Object.assign(vehicle, { detour, direction, along, restsUntil: null });
}

function followDetour(world: World, vehicle: Vehicle, seconds: number, call?: Call): void {
  const { detour } = vehicle;
  if (!detour) return;
  detour.seconds = Math.min(detour.way.seconds, detour.seconds + seconds);
  if (!hasEnded(detour) || (call && isAt(vehicle, call))) return;

  const { along } = vehicle;
  const direction = call?.direction ?? vehicle.direction;
  const foot = placeOnLine(direction.line, { ...placeOf(vehicle), along });
  if (foot.offMeters > THERE_METERS) leaveLine(world, vehicle, { ...foot.point, along });
  else Object.assign(vehicle, { direction, along: foot.alongMeters, detour: null });
}

function showPlace(world: World, vehicle: Vehicle, before: Point): void {
  const { unit, direction, along } = vehicle;
  const place = placeOf(vehicle);
  const isMoving = distanceMeters(before, place) > 0.5;
  const known = world.fixes.get(unit.id)?.heading;
  const ahead = () => headingDegrees(place, pointAlong(direction.line, along + 5));
  world.fixes.set(unit.id, {
    // Don't spread `place`: it may contain a stop with its whole ride, and rides store this fix
    // when they end.
    lat: place.lat,
    lng: place.lng,
    heading: isMoving ? headingDegrees(before, place) : (known ?? ahead()),
    speed: isMoving ? townPace(world.life) : 0,
    accuracy: 5,
    along,
    at: world.clock.now(),
  });
}
