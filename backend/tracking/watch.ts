import { lastSeen, SILENCE_MS, silenceOf } from '../units/lastSeen';
import type { Unit } from '../units/unit';
import { endAlerts } from '../units/units';
import type { World } from '../world';
import { followLeaving, rests } from './away';
import { announce, followUnit, forgetInTime, leaveUnit } from './following';
import { learnPace } from './pace';
import { isUnsure, unitsInSight } from './sight';
import { forgetTownView } from './townView';

const TICK_MS = 1000;
/**
 * How long until a parked vehicle's position is sent again. With the wait for the next tick, that
 * is at most five seconds.
 */
const REPEAT_MS = 4000;
const CHECK_MS = 15_000;

/**
 * Notifies the passengers who wait for a unit that it is coming. A parked phone sends no positions,
 * so while its app is in contact, its last one is sent again. Otherwise, its passengers would think
 * that the vehicle was lost.
 */
export function watchUnits(world: World): void {
  const toldAt = new Map<string, number>();
  let isRepeating = false;
  /** The journeys that `followQueues` found at the last check, each with its direction. */
  let queueing = new Set<string>();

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

  /**
   * Announces vehicles that stand where their direction begins, and couldn't take anybody at the last
   * check, for example because their driver has just begun to work. Elsewhere, the phone may have been
   * offline while the vehicle drove on.
   */
  function followQueues(): void {
    const before = queueing;
    queueing = new Set();
    for (const sighting of unitsInSight(world)) {
      if (!sighting.isQuick || sighting.queuesSince === null) continue;
      const key = `${sighting.journeyId} ${sighting.direction.id}`;
      queueing.add(key);
      if (!before.has(key) && !isUnsure(world, sighting)) announce(world, sighting);
    }
  }

  const begin = () => {
    if (isRepeating) return;
    isRepeating = true;
    world.clock.after(TICK_MS, repeat);
  };

  world.onEvent((event) => {
    if (event.type !== 'unit-moved') forgetTownView(world);
    if (event.type === 'ride-matched') {
      begin();
      // Remove the passenger's alerts, because a notification about another vehicle could be
      // mistaken for the one that is coming for them.
      for (const { id } of world.alertsOf(event.ride.passengerId)) world.proximityAlerts.remove(id);
    }
    // The event `unit-approaching` has no unit. Otherwise, a passenger for whom a vehicle was just
    // found would be passed on to the next one at once, and that could go on for ever.
    if ('unit' in event) leaveUnit(world, event.unit);
    // A passenger who requests a ride no longer waits for the next vehicle, not even after the
    // ride.
    if (event.type === 'ride-changed' && event.ride.status === 'SEARCHING') {
      world.interests.remove(event.ride.passengerId);
    }
    if (event.type !== 'unit-moved') return;
    if (isRepeating) toldAt.set(event.unit.id, world.clock.now());
    learnPace(world, event.unit, event.fix);
    followLeaving(world, event.unit);
    followUnit(world, event.unit);
  });
  // When a phone has died or is parked, no event says that its vehicle is gone or away, or that it
  // can take passengers now.
  world.clock.every(CHECK_MS, () => {
    for (const unit of world.units.all()) {
      followLeaving(world, unit);
      if (isGone(world, unit)) endAlerts(world, unit);
    }
    followQueues();
    for (const unitId of new Set(world.interests.all().map((interest) => interest.unitId))) {
      const unit = world.units.get(unitId);
      if (unit) leaveUnit(world, unit);
    }
  });
  // Rides and interests go on after a restart.
  begin();
  for (const interest of world.interests.all()) forgetInTime(world, interest);
}

/**
 * Whether nobody should wait for this unit today. Many drivers go home without ending the workday.
 * During a break, their phone may be silent, too.
 */
const isGone = (world: World, unit: Unit): boolean =>
  rests(world, unit.id) || (!unit.workday?.paused && silenceOf(world, unit) > SILENCE_MS);
