import type { TrackedUnit } from '@/domain/corridors';

import type { World } from '../world';
import type { Unit } from './unit';

export const STALE_MS = 90_000;
const STANDSTILL_MS = 5000;
/**
 * Metres per second. A vehicle whose last position had a lower speed may have stopped since,
 * because a phone sends its last one a few metres before that.
 */
const DRIVING_SPEED = 8;
/** After this time without contact, a driver isn't expected back soon. */
export const SILENCE_MS = 15 * 60_000;

interface Seen {
  at: number;
  signal: TrackedUnit['signal'];
  /** The vehicle was driving when the contact was lost, so it is somewhere else by now. */
  isElsewhere: boolean;
  /** There has been no contact for so long that nobody should wait for the vehicle. */
  isLost: boolean;
}

/**
 * How recent a unit's position is, for every record that contains it. A parked phone sends no
 * positions, so any other contact with its driver's app counts as well. Null before the first
 * position.
 */
export function lastSeen(world: World, unit: Unit): Seen | null {
  const fix = world.fixes.get(unit.id);
  if (!fix) return null;
  const now = world.clock.now();
  if (world.vehicles.has(unit.id)) {
    // A simulated vehicle's position is at most a second old, unless the simulation is paused.
    const at = now - fix.at < STANDSTILL_MS ? fix.at : now;
    return { at, signal: 'LIVE', isElsewhere: false, isLost: false };
  }
  // The position was dated before the machine's clock was set back, so nobody knows its age.
  if (fix.at > now) return null;
  const heardAt = Math.max(fix.at, driverHeardAt(world, unit) ?? 0);
  const silence = now - heardAt;
  // A unit that had stopped, and has no passengers aboard or waiting for it, is assumed to be still
  // there.
  const wasDriving = (fix.speed ?? 0) > DRIVING_SPEED;
  const isParked = !wasDriving && world.acceptedRides(unit.id).length === 0;
  return {
    at: isParked ? Math.min(now, heardAt + SILENCE_MS) : heardAt,
    signal: silence < STALE_MS ? 'LIVE' : 'STALE',
    isElsewhere: wasDriving && silence >= STALE_MS,
    isLost: silence > SILENCE_MS,
  };
}

/**
 * How long there has been no contact with a unit or its driver's app, counted at most since the
 * service started.
 */
export function silenceOf(world: World, unit: Unit): number {
  const { presence, fixes, vehicles, clock } = world;
  if (vehicles.has(unit.id)) return 0;
  const heardAt = driverHeardAt(world, unit) ?? presence.since;
  return Math.max(0, clock.now() - Math.max(heardAt, fixes.get(unit.id)?.at ?? 0));
}

/**
 * When there was last contact with the phone in the vehicle. Other phones of the driver don't
 * count, since they know nothing about the unit. If it isn't known which phone is in the vehicle,
 * any of them counts.
 *
 * A browser sends positions only from its operation page, but even while the vehicle stands. So
 * during work, its other calls don't count: the driver may have gone back to the home, from where
 * nobody learns where the vehicle is. During a break, it sends no positions at all.
 */
export function driverHeardAt({ presence, drivingBrowsers }: World, unit: Unit): number | null {
  const { id, workday, driverId } = unit;
  const browser = drivingBrowsers.get(id);
  if (workday && !workday.paused && browser?.sessionId === workday.sessionId) {
    return Math.max(browser.toldAt, workday.changedAt);
  }
  return presence.heardAt(workday?.sessionId ?? driverId);
}
