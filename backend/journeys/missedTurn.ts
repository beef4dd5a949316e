import { placeOnLine } from '../town/onLine';
import { opposite } from '../town/trayectos';
import { isLeap } from '../units/motion';
import type { Fix, Unit } from '../units/unit';
import type { World } from '../world';
import { isAwaited } from './guidance';
import { directionOf, journeyOf, momentOf, turn } from './journeys';

const BACK_METERS = 600;
/** Further from the line than a vehicle gets on its way around a block. */
const AWAY_METERS = 200;

/**
 * Turns the journey of an empty vehicle that is surely coming back, though nothing was heard of it at the end of
 * the line. Only one that has driven on in its direction can come back: who chooses at the end to fetch somebody on
 * the way drives the same road, and keeps that direction.
 */
export function turnAfterEnd(world: World, unit: Unit, fix: Fix): void {
  const journey = journeyOf(world, unit);
  if (!journey || fix.accuracy === null) return;
  const direction = directionOf(journey);
  const moment = momentOf(world, journey);
  const { alongMeters, offMeters } = placeOnLine(direction.line, fix);
  // A phone may be twice as far off as it says. Some hardly know their place on the whole way back.
  const unsure = 2 * fix.accuracy;
  const [least, most] = [alongMeters - unsure, alongMeters + unsure];
  if (unit.workday?.paused || offMeters - unsure > AWAY_METERS) {
    // Somebody who eats at home may join the line further back, and drive on as before.
    moment.stretch = null;
    return;
  }
  const sessionId = unit.workday?.sessionId ?? null;
  // Another phone of the driver may have been taken for the one in the vehicle: it has come from nowhere.
  const last = moment.stretch?.sessionId === sessionId ? moment.stretch : null;
  // A phone may be wrong about its place for a moment, however sure of it.
  if (last && isLeap(last.fix, fix)) return;
  const goesOn = last !== null && most >= last.from;
  const from = goesOn ? last.from : most;
  const furthest = goesOn ? Math.max(last.furthest, least) : least;
  moment.stretch = { sessionId, from, furthest, fix };

  const back = opposite(direction);
  if (furthest - most < BACK_METERS || !back || !journey.turnsByItself) return;
  const isWanted =
    world.acceptedRides(unit.id).length > 0 ||
    world.ridesAskedOf(unit.id).length > 0 ||
    isAwaited(world, unit, direction);
  if (isWanted) return;
  turn(world, unit, journey, back.zoneId);
  // A driver who had only forgotten something drives on as before: then the journey turns once more.
  const { alongMeters: alongBack } = placeOnLine(back.line, fix);
  moment.stretch = { sessionId, from: 0, furthest: alongBack - unsure, fix };
}
