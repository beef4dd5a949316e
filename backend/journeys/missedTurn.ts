import { directionOfRide } from '../rides/ride';
import { isOffLine, placeOnLine } from '../town/onLine';
import { opposite } from '../town/trayectos';
import { isLeap } from '../units/motion';
import type { Fix, Unit } from '../units/unit';
import type { World } from '../world';
import { isAwaited } from './guidance';
import { directionOf, isInZone, journeyOf, momentOf, turn } from './journeys';

const BACK_METERS = 600;
/** The same on a street that only the other direction uses. */
const OTHER_WAY_METERS = 100;
/** Further from the line than a vehicle gets when it drives round a block. */
const AWAY_METERS = 200;

/**
 * Turns the journey of an empty vehicle that is certainly coming back, although no position arrived
 * from the end of the line. Only a vehicle that has driven on in its direction can come back. A
 * driver who chooses at the end to pick somebody up on the way drives the same road, but keeps that
 * direction.
 */
export function turnAfterEnd(world: World, unit: Unit, fix: Fix): void {
  const journey = journeyOf(world, unit);
  if (!journey || fix.accuracy === null) return;
  const direction = directionOf(journey);
  const moment = momentOf(world, journey);
  const back = opposite(direction);
  const { alongMeters, offMeters } = placeOnLine(direction.line, fix);
  // A position may be off by twice its reported accuracy. Some phones send only vague ones on the
  // whole way back.
  const unsure = 2 * fix.accuracy;
  const [least, most] = [alongMeters - unsure, alongMeters + unsure];
  const isAway = offMeters - unsure > AWAY_METERS;
  // The way back may use other streets.
  const other = back && placeOnLine(back.line, fix);
  const isFarFromBoth = isAway && !(other && other.offMeters - unsure <= AWAY_METERS);
  if (unit.workday?.paused || isFarFromBoth) {
    // A driver who has eaten at home may join the line further back, and drive on as before.
    moment.stretch = null;
    return;
  }
  const sessionId = unit.workday?.sessionId ?? null;
  // Use only positions of the same phone. Another one may have been mistaken for the phone in the
  // vehicle, and its position doesn't show where the vehicle came from.
  const last = moment.stretch?.sessionId === sessionId ? moment.stretch : null;
  // A phone may report a wrong position for a moment, even with a good accuracy.
  if (last && isLeap(last.fix, fix)) return;
  const goesOn = last !== null && most >= last.from;
  const from = goesOn ? last.from : most;
  const furthest = goesOn ? Math.max(last.furthest, least) : least;
  moment.stretch = { sessionId, from, furthest, fix };

  // A journey turns before the very end, so its vehicle is still on the former streets there.
  const isOnOtherWay = isAway && other && !isOffLine(other);
  const isSure = isOnOtherWay && !isInZone(direction.line[0], fix, unsure);
  const backMeters = isSure ? OTHER_WAY_METERS : BACK_METERS;
  if (furthest - most < backMeters || !back || !journey.turnsByItself) return;
  const isWanted =
    world.acceptedRides(unit.id).length > 0 ||
    // A reserved passenger may be waiting for this vehicle in the other direction.
    world.ridesAskedOf(unit.id).some((ride) => directionOfRide(ride)?.id === direction.id) ||
    isAwaited(world, unit, direction);
  if (isWanted) return;
  turn(world, unit, journey, back.zoneId);
  // The driver may only have gone back for something that they forgot. If they drive on as before,
  // the journey turns once more.
  const { alongMeters: alongBack } = placeOnLine(back.line, fix);
  moment.stretch = { sessionId, from: 0, furthest: alongBack - unsure, fix };
}
