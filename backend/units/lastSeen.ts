import type { TrackedUnit } from '@/domain/corridors';

import type { World } from '../world';
import type { Unit } from './unit';

export const STALE_MS = 90_000;
const STANDSTILL_MS = 5000;
/** Metres per second. A phone tells its last place a few metres before the vehicle stands, still moving. */
const DRIVING_SPEED = 8;
/** After a silence this long a driver isn't expected back soon. */
export const SILENCE_MS = 15 * 60_000;

interface Seen {
  at: number;
  signal: TrackedUnit['signal'];
  /** The vehicle was driving when it fell silent: by now it is somewhere else. */
  isElsewhere: boolean;
  /** Silent for too long: nobody should wait for it. */
  isLost: boolean;
}

/**
 * How fresh a unit's place is, for every record that tells it. A parked phone sends no positions, so any
 * other sign of its driver's app counts as well. Null before the first position.
 */
export function lastSeen(world: World, unit: Unit): Seen | null {
  const fix = world.fixes.get(unit.id);
  if (!fix) return null;
  const now = world.clock.now();
  if (world.vehicles.has(unit.id)) {
    // A simulated vehicle's place is a second old at most, unless the town stands still.
    const at = now - fix.at < STANDSTILL_MS ? fix.at : now;
    return { at, signal: 'LIVE', isElsewhere: false, isLost: false };
  }
  // The place was dated before the machine's clock was put back: nobody knows how old it is.
  if (fix.at > now) return null;
  const heardAt = Math.max(fix.at, driverHeardAt(world, unit) ?? 0);
  const silence = now - heardAt;
  // Without anybody waiting in it or for it, a unit that had come to a stop is taken to stand there still.
  const wasDriving = (fix.speed ?? 0) > DRIVING_SPEED;
  const isParked = !wasDriving && world.acceptedRides(unit.id).length === 0;
  return {
    at: isParked ? Math.min(now, heardAt + SILENCE_MS) : heardAt,
    signal: silence < STALE_MS ? 'LIVE' : 'STALE',
    isElsewhere: wasDriving && silence >= STALE_MS,
    isLost: silence > SILENCE_MS,
  };
}

/** How long nothing was heard of a unit, nor of its driver's app; since the service runs at most. */
export function silenceOf(world: World, unit: Unit): number {
  const { presence, fixes, vehicles, clock } = world;
  if (vehicles.has(unit.id)) return 0;
  const heardAt = driverHeardAt(world, unit) ?? presence.since;
  return Math.max(0, clock.now() - Math.max(heardAt, fixes.get(unit.id)?.at ?? 0));
}

/** A driver whose phone broke may have the account open on another one, which knows nothing of the unit. */
export const driverHeardAt = ({ presence }: World, { workday, driverId }: Unit): number | null =>
  presence.heardAt(workday?.sessionId ?? driverId);
