import { besideMeters } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';

import type { Account } from '../accounts/account';
import { stopsBeforeOffers } from '../journeys/availability';
import { directionOf, isOnWayBack, journeyOf, queuesSince } from '../journeys/journeys';
import { seatsOf } from '../journeys/seats';
import type { Stop } from '../journeys/stops';
import { freeSeats } from '../sim/seats';
import { metersUntil, placeOnLine } from '../town/onLine';
import type { TownDirection } from '../town/trayectos';
import { lastSeen, STALE_MS } from '../units/lastSeen';
import type { Fix, Unit } from '../units/unit';
import type { World } from '../world';
import { isAway } from './away';
import { boardingSeconds, paceOf, pickupsOn } from './pace';

/** A unit that passengers see on the map, whether it is real or simulated. */
export interface Sighting {
  unit: Unit;
  journeyId: string;
  direction: TownDirection;
  fix: Fix;
  seenAt: number;
  signal: 'LIVE' | 'STALE';
  hasAir: boolean;
  capacity: number;
  seatsAvailable: number;
  /** It could be offered a ride now. */
  isQuick: boolean;
  /** It can be requested: its driver is asked now, or after the next stop. */
  isAskable: boolean;
  /** The stops that keep its driver busy now. */
  stops: readonly Stop[];
  /** Metres per second, without the stops where passengers get on. */
  pace: number;
  /** Where the unit still has to pick up passengers, in metres along the direction. */
  pickups: readonly number[];
  /** Since when the unit has queued where its direction begins, or null if it doesn't. */
  queuesSince: number | null;
}

export function sightOf(world: World, unit: Unit): Sighting | undefined {
  const fix = world.fixes.get(unit.id);
  const seen = lastSeen(world, unit);
  if (!fix || !seen || seen.isLost) return undefined;
  const { at: seenAt, signal } = seen;

  const vehicle = world.vehicles.get(unit.id);
  if (vehicle) {
    const { journeyId, direction, restsUntil, detour } = vehicle;
    const seatsAvailable = freeSeats(world, vehicle);
    const isQuick = seatsAvailable > 0 && restsUntil === null && detour === null;
    const { capacity, hasAirConditioning: hasAir } = unit;
    // List the fields one by one: every open home asks for all units, and a spread takes many times
    // as long.
    return {
      unit,
      fix,
      seenAt,
      signal,
      journeyId,
      direction,
      hasAir,
      capacity,
      seatsAvailable,
      isQuick,
      isAskable: isQuick,
      stops: [],
      pace: paceOf(world, unit, direction),
      pickups: pickupsOn(world, unit, direction),
      queuesSince: null,
    };
  }
  const journey = journeyOf(world, unit);
  if (!journey || unit.workday?.paused !== false) return undefined;
  const { seatCapacity, seatsAvailable } = seatsOf(world, journey);
  const direction = directionOf(journey);
  const stops = stopsBeforeOffers(world, unit);
  return {
    unit,
    fix,
    seenAt,
    signal,
    journeyId: journey.id,
    direction,
    hasAir: journey.hasAir,
    capacity: seatCapacity,
    seatsAvailable,
    isQuick: stops?.length === 0,
    isAskable: stops !== null,
    stops: stops ?? [],
    pace: paceOf(world, unit, direction),
    pickups: pickupsOn(world, unit, direction),
    queuesSince: queuesSince(world, unit, journey),
  };
}

export const unitsInSight = (world: World, routeId?: string): Sighting[] =>
  world.units
    .all()
    .filter((unit) => !routeId || unit.routeId === routeId)
    .flatMap((unit) => sightOf(world, unit) ?? []);

/**
 * Leaves out the passenger's own units, because nobody rides with themselves. If there are none,
 * returns the same list, for which answers are cached.
 */
export function withoutOwn(
  sightings: readonly Sighting[],
  { id, driver }: Pick<Account, 'id' | 'driver'>,
): readonly Sighting[] {
  const isOwn = ({ unit }: Sighting) => unit.driverId === id;
  return driver && sightings.some(isOwn) ? sightings.filter((each) => !isOwn(each)) : sightings;
}

/**
 * Whether the position says little about when the vehicle comes, because it is old or the driver is
 * away from the line.
 */
export const isUnsure = (world: World, { seenAt, unit }: Sighting): boolean =>
  world.clock.now() - seenAt >= STALE_MS || isAway(world, unit.id);

/**
 * Metres along the line from the unit to where it next passes `point`. Negative if it has passed it
 * for the last time.
 */
export function metersAhead({ direction, fix }: Sighting, point: Point): number {
  const { line } = direction;
  return metersUntil(line, placeOnLine(line, fix).alongMeters, point);
}

/**
 * Seconds until the unit is at a place. Null if it has passed it, or if it is already driving back
 * before its last drop-off is confirmed.
 */
export function secondsTo(world: World, sighting: Sighting, point: Point): number | null {
  const { journeyId, fix, direction, pace, pickups } = sighting;
  const journey = world.journeys.get(journeyId);
  if (journey && isOnWayBack(journey, fix)) return null;
  const meters = metersAhead(sighting, point);
  if (meters < -besideMeters(fix.speed)) return null;
  if (meters <= 0) return 0;
  const { alongMeters } = placeOnLine(direction.line, fix);
  return meters / pace + boardingSeconds(pickups, alongMeters + meters);
}
