import { isInZone, journeyOf, queuesSince } from '../journeys/journeys';
import { placeOnLine } from '../town/onLine';
import { directionsOf } from '../town/trayectos';
import { tellsNearby } from '../units/accuracy';
import type { Unit } from '../units/unit';
import type { World } from '../world';

/** A precise position may be this far from the line while the vehicle is on it. */
const BESIDE_METERS = 60;
const FURTHER_METERS = 100;
const AWAY_MS = 3 * 60_000;
/**
 * Many drivers never end their workday, and at home their phone stays in contact by itself. While
 * they are at work, an empty vehicle usually moves more often than this.
 */
const REST_MS = 2 * 60 * 60_000;

/**
 * Whether the vehicle has left its line and comes no further, or has rested for hours: its driver is
 * at home, or queues for petrol. They can still be asked, since they may be waiting for a request
 * there.
 */
export function isAway(world: World, unitId: string): boolean {
  if (world.acceptedRides(unitId).length > 0) return false;
  const left = world.leftLines.get(unitId);
  const hasLeft = left && (left.wasSlow || world.clock.now() - left.at >= AWAY_MS);
  return hasLeft || rests(world, unitId);
}

/**
 * Whether the vehicle has stood still for hours. A parked phone sends no positions, or seems to move a
 * little. In the queue where a direction begins, vehicles really move on only a little.
 */
export function rests(world: World, unitId: string): boolean {
  const { clock, fixes, stretchStarts, vehicles } = world;
  const fix = fixes.get(unitId);
  const unit = world.units.get(unitId);
  if (!fix || !unit || vehicles.has(unitId)) return false;
  const isLong = (movedAt: number) =>
    clock.now() - Math.max(movedAt, unit.workday?.changedAt ?? 0) > REST_MS;
  if (!isLong(stretchStarts.get(unitId)?.at ?? fix.at)) return false;
  const journey = journeyOf(world, unit);
  const isInQueue = journey !== undefined && queuesSince(world, unit, journey) !== null;
  return !isInQueue || isLong(fix.at);
}

/**
 * Notes whether a vehicle has left its line, and how far it has come since. If a street is closed, it
 * drives on along the next one. After a passenger's door, it drives back to the line. Each position
 * may be off by twice its reported accuracy.
 */
export function followLeaving(world: World, unit: Unit): void {
  const { leftLines, clock } = world;
  if (world.vehicles.has(unit.id)) return;
  const fix = world.fixes.get(unit.id);
  const directions = directionsOf(unit.routeId);
  const [first] = directions;
  // A driver may leave the line for a passenger.
  const isFree = journeyOf(world, unit) && world.acceptedRides(unit.id).length === 0;
  if (!isFree || !fix || !first) {
    leftLines.delete(unit.id);
    return;
  }
  // At the ends of the line, vehicles may also wait in other streets.
  const isNearLine = (slackMeters: number) =>
    directions.some(
      ({ line }) =>
        placeOnLine(line, fix).offMeters <= BESIDE_METERS + slackMeters ||
        [line[0], line.at(-1)].some((end) => isInZone(end, fix, slackMeters)),
    );
  const unsure = 2 * (fix.accuracy ?? 0);
  const { alongMeters: along, offMeters: off } = placeOnLine(first.line, fix);
  const last = leftLines.get(unit.id);
  const at = clock.now();
  if (!last) {
    if (!isNearLine(unsure)) leftLines.set(unit.id, { along, off, at, wasSlow: false });
  } else if (isNearLine(0) && tellsNearby(fix)) {
    leftLines.delete(unit.id);
  } else if (Math.max(Math.abs(along - last.along), last.off - off) - unsure >= FURTHER_METERS) {
    // A queue for petrol also moves this far, but takes longer.
    leftLines.set(unit.id, { along, off, at, wasSlow: at - last.at >= AWAY_MS });
  } else if (off > last.off) {
    leftLines.set(unit.id, { ...last, off });
  }
}
