import { directionOfRide, isFlexible } from '../rides/ride';
import { isOffLine, placeOnLine } from '../town/onLine';
import { opposite } from '../town/trayectos';
import { isLeap } from '../units/motion';
import type { Fix, Unit } from '../units/unit';
import type { World } from '../world';
import { isAwaited } from './guidance';
import type { Journey } from './journey';
import {
  directionOf,
  isInZone,
  isNearEnd,
  journeyOf,
  momentOf,
  setJourney,
  turn,
} from './journeys';
import { askWhoGotOff } from './lastDropoffs';

const BACK_METERS = 600;
/** The same on a street that only the other direction uses. */
const OTHER_WAY_METERS = 100;
/** A unit marked as full this close to where it turned back has filled up for the way back. */
const FILLED_METERS = 300;
/** Further from the line than a vehicle gets when it drives round a block. */
const AWAY_METERS = 200;

/**
 * Called for each position. If the vehicle is certainly coming back, although no position arrived from
 * the end of the line, the driver has forgotten to report who got off, or to open the seats, and an
 * empty vehicle's journey turns. The driver may also have begun in the middle of the line, and gone
 * the other way. A driver who chooses at the end to pick somebody up on the way drives the same road,
 * but keeps that direction.
 */
export function turnAfterEnd(world: World, unit: Unit, fix: Fix): void {
  const journey = journeyOf(world, unit);
  if (!journey || fix.accuracy === null) return;
  // A position may be off by twice its reported accuracy. Some phones send only vague ones on the
  // whole way back.
  const unsure = 2 * fix.accuracy;
  const direction = directionOf(journey);
  const back = opposite(direction);
  const way = followWay(world, unit, journey, { fix, unsure });
  if (!way || !back || !journey.turnsByItself) return;
  const { furthest, backMeters, isOnOtherWay } = way;
  if (backMeters < (isOnOtherWay ? OTHER_WAY_METERS : BACK_METERS)) return;

  const rides = world.acceptedRides(unit.id);
  // Nobody rides back, so the driver has forgotten to confirm who got off. A vehicle that has a stop
  // to drive to may only take another way there.
  const isGoingBack = backMeters >= BACK_METERS;
  if (isGoingBack && rides.every((ride) => ride.status === 'PICKED_UP' && isFlexible(ride))) {
    askWhoGotOff(world, rides);
  }
  if (rides.length > 0) return;
  const moment = momentOf(world, journey);
  // Those who had filled the unit have got off. Others may have filled it where it turned.
  const isEmptyAgain = furthest - moment.filledMeters > FILLED_METERS;
  if (journey.manualFull && isEmptyAgain) setJourney(world, unit, { manualFull: false });
  const isWanted =
    // A reserved passenger may be waiting for this vehicle in the other direction.
    world.ridesAskedOf(unit.id).some((ride) => directionOfRide(ride)?.id === direction.id) ||
    isAwaited(world, unit, direction);
  if (isWanted) return;
  turn(world, unit, journey, back.zoneId);
  // The driver may only have gone back for something that they forgot. If they drive on as before,
  // the journey turns once more.
  const { alongMeters } = placeOnLine(back.line, fix);
  const sessionId = unit.workday?.sessionId ?? null;
  moment.stretch = { sessionId, mustTurn: false, from: 0, furthest: alongMeters - unsure, fix };
}

/**
 * Follows the stretch that the vehicle has driven in its journey's direction. Returns how far it came,
 * and how far it has certainly driven back since, or null if that can't be said now.
 */
function followWay(
  world: World,
  unit: Unit,
  journey: Journey,
  { fix, unsure }: { fix: Fix; unsure: number },
): { furthest: number; backMeters: number; isOnOtherWay: boolean } | null {
  const direction = directionOf(journey);
  const moment = momentOf(world, journey);
  const back = opposite(direction);
  const { alongMeters, offMeters } = placeOnLine(direction.line, fix);
  const [least, most] = [alongMeters - unsure, alongMeters + unsure];
  const isAway = offMeters - unsure > AWAY_METERS;
  // The way back may use other streets.
  const other = back && placeOnLine(back.line, fix);
  const isFarFromBoth = isAway && !(other && other.offMeters - unsure <= AWAY_METERS);
  if (unit.workday?.paused || isFarFromBoth) {
    // A driver who has eaten at home may join the line further back, and drive on as before.
    moment.stretch = null;
    return null;
  }
  const sessionId = unit.workday?.sessionId ?? null;
  // Use only positions of the same phone. Another one may have been mistaken for the phone in the
  // vehicle, and its position doesn't show where the vehicle came from.
  const last = moment.stretch?.sessionId === sessionId ? moment.stretch : null;
  // A phone may report a wrong position for a moment, even with a good accuracy.
  if (last && isLeap(last.fix, fix)) return null;
  const mustTurn = last?.mustTurn ?? journey.isAtEnd;
  const isFurtherBack = !last || most < last.from;
  const from = isFurtherBack ? most : last.from;
  // A vehicle that has come back to where its direction begins, for example to queue there, sets
  // out again. One that must turn first only drives in its direction after that.
  const isAtStart = back !== undefined && isNearEnd(back, fix, 0);
  const beginsHere = !last || isAtStart || (mustTurn && isFurtherBack);
  const furthest = beginsHere ? least : Math.max(last.furthest, least);
  moment.stretch = { sessionId, mustTurn, from, furthest, fix };

  // A journey turns before the very end, so its vehicle is still on the former streets there.
  const isOnOtherWay =
    isAway && !!other && !isOffLine(other) && !isInZone(direction.line[0], fix, unsure);
  return { furthest, backMeters: furthest - most, isOnOtherWay };
}
