import { lastSeen } from '../units/lastSeen';
import type { World } from '../world';
import { followUnit, forgetInTime, leaveUnit } from './following';
import { learnPace } from './pace';
import { lookAnew } from './townView';

const TICK_MS = 1000;
/** How long a parked vehicle's place holds; with the next tick it is told again after five seconds at most. */
const REPEAT_MS = 4000;
const CHECK_MS = 15_000;

/**
 * Tells whoever waits for a unit that it is coming. A parked phone sends no positions: while its app is
 * heard, its place is told again, or its passengers would take it for lost.
 */
export function watchUnits(world: World): void {
  const toldAt = new Map<string, number>();
  let isRepeating = false;

  function repeat(): void {
    const now = world.clock.now();
    const units = world.units.all().filter(({ id }) => world.acceptedRides(id).length > 0);
    isRepeating = units.length > 0;
    if (isRepeating) world.clock.after(TICK_MS, repeat);
    else toldAt.clear();
    for (const unit of units) {
      const fix = world.fixes.get(unit.id);
      const isHeard = lastSeen(world, unit)?.signal === 'LIVE';
      const isDue = now - (toldAt.get(unit.id) ?? 0) >= REPEAT_MS;
      if (fix && isHeard && isDue) world.raise({ type: 'unit-moved', unit, fix });
    }
  }

  const begin = () => {
    if (isRepeating) return;
    isRepeating = true;
    world.clock.after(TICK_MS, repeat);
  };

  world.onEvent((event) => {
    if (event.type !== 'unit-moved') lookAnew(world);
    if (event.type === 'ride-matched') {
      begin();
      // News of another vehicle would pass for news of the one that comes for them.
      for (const { id } of world.alertsOf(event.ride.passengerId)) world.proximityAlerts.remove(id);
    }
    // The news that one is coming names no unit: whoever has just been led to it would be led on at once, and that
    // could go round for ever.
    if ('unit' in event) leaveUnit(world, event.unit);
    // Whoever asks for a ride no longer waits for the next vehicle, not even after the ride.
    if (event.type === 'ride-changed' && event.ride.status === 'SEARCHING') {
      world.interests.remove(event.ride.passengerId);
    }
    if (event.type !== 'unit-moved') return;
    if (isRepeating) toldAt.set(event.unit.id, world.clock.now());
    learnPace(world, event.unit, event.fix);
    followUnit(world, event.unit);
  });
  // A vehicle whose phone has died doesn't even tell that it is gone.
  world.clock.every(CHECK_MS, () => {
    for (const unitId of new Set(world.interests.all().map((interest) => interest.unitId))) {
      const unit = world.units.get(unitId);
      if (unit) leaveUnit(world, unit);
    }
  });
  // Rides and wishes go on after a restart.
  begin();
  for (const interest of world.interests.all()) forgetInTime(world, interest);
}
