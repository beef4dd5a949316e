import { createHash } from 'node:crypto';

import { distanceMeters, stretchOf } from '@/domain/geometry';
import type { PlaceOnLine, Point } from '@/domain/geometry';
import type { NavigationPlan } from '@/domain/journeys';

import { newId } from '../ids';
import { isOffLine, metersUntil, placeOnLine } from '../town/onLine';
import { drivingWay } from '../town/roads';
import type { TownDirection } from '../town/trayectos';
import type { Unit } from '../units/unit';
import type { World } from '../world';
import type { Journey, RejoinPlan } from './journey';
import { directionOf, isNearStart, journeyOf, momentOf } from './journeys';
import { nextStop, shownLabel, stopsOfUnit, stopToDriveTo } from './stops';
import type { Stop } from './stops';

const LOST_METERS = 65;
/** A vehicle may drive this far from where it turns off to a door before it sends its position. */
const TURN_OFF_METERS = 150;
/** How much nearer than the driver's target another place on the line must be to replace it. */
const NEARER_METERS = 300;

/**
 * Notes when the vehicle turns off to the stop to which it is led, if that is off the line. The
 * detour ends when the vehicle is back on the line after the stop.
 */
export function followBranch(world: World, unit: Unit, place: Point): void {
  const journey = journeyOf(world, unit);
  if (!journey) return;
  const stop = stopToDriveTo(stopsOfUnit(world, unit));
  const { line } = directionOf(journey);
  const { branchStopId } = journey;
  if (branchStopId === (stop?.id ?? null)) return;
  if (branchStopId && !isOffLine(placeOnLine(line, place))) {
    world.journeys.update(journey, { branchStopId: null });
  }
  if (!stop) return;
  const foot = placeOnLine(line, stop);
  if (!isOffLine(foot)) return;
  // Many drivers know a better street than the nearest one. Once they have left the line, any place
  // counts that is as near to the stop as the line.
  const hasTurnedOff = isOffLine(placeOnLine(line, place))
    ? distanceMeters(stop, place) <= foot.offMeters + TURN_OFF_METERS
    : distanceMeters(foot.point, place) <= TURN_OFF_METERS;
  if (hasTurnedOff) world.journeys.update(journey, { branchStopId: stop.id });
}

/**
 * Where the navigation leads the driver now. The phone searches for a new route each time the id
 * changes. So the id only changes with the plan's kind, its target or the journey's direction, with
 * the longest way that a `REJOIN` allows, and once a forgotten boarding is confirmed.
 */
export function navigationPlan(world: World, unit: Unit, journey: Journey): NavigationPlan | null {
  const fix = world.fixes.get(unit.id);
  if (!fix) return null;
  const stops = stopsOfUnit(world, unit);
  const stop = stopToDriveTo(stops);
  if (stop?.status === 'ARRIVED') return { kind: 'WAIT', reason: waitingFor(stop) };
  // While another stop is still the next one, the driver's app ignores an arrival at this one. The
  // phone reports it again with the new id.
  const isNext = stop === nextStop(stops);

  const direction = directionOf(journey);
  const own = placeOnLine(direction.line, fix);
  const target = stop && !stop.isFlexible ? stop : null;
  const foot = target && placeOnLine(direction.line, target);
  const isBeside = foot !== null && isOffLine(foot);
  const place = ({ lat, lng }: Point): Point => ({ lat, lng });

  if (target && isBeside && journey.branchStopId === target.id) {
    return withId(direction, isNext, {
      kind: 'BRANCH',
      position: place(target),
      stopId: target.id,
      label: shownLabel(target),
      anchor: foot.point,
      // The stop itself must lie within the limit, even if the vehicle comes from a door close by.
      maxMeters: Math.max(longestWay(world, fix, target), longestWay(world, foot.point, target)),
    });
  }
  const moment = momentOf(world, journey);
  if (own.offMeters > LOST_METERS) {
    const { rejoin } = moment;
    const skipsStop = rejoin && foot && isBefore(direction, own, foot, rejoin.position);
    if (!rejoin || skipsStop || !stillFits(world, rejoin, fix, own)) {
      moment.rejoin = rejoinPlan(world, fix, own);
    }
    return moment.rejoin;
  }
  moment.rejoin = null;
  if (!target || !foot) return null;
  const position = isBeside ? foot.point : place(target);
  // A journey turns shortly before the end of its line, and the vehicle may drive on to it. Its way to
  // the stop then begins behind where it is now.
  const isFromStart = isNearStart(direction, fix) && foot.alongMeters > own.alongMeters;
  return withId(direction, isNext, {
    kind: 'CORRIDOR',
    position,
    ...(!isBeside && { stopId: target.id }),
    label: shownLabel(target),
    expected: stretchOf(direction.line, isFromStart ? 0 : own.alongMeters, foot.alongMeters),
  });
}

const waitingFor = ({ type }: Stop) =>
  type === 'PICKUP'
    ? 'Espera a que el pasajero aborde.'
    : 'Confirma la bajada del pasajero para continuar.';

/** The nearest place on the line moves with the vehicle, so a plan is kept while it still fits. */
function stillFits(
  world: World,
  { position, maxMeters }: RejoinPlan,
  fix: Point,
  { offMeters }: PlaceOnLine,
): boolean {
  return (
    distanceMeters(fix, position) <= offMeters + NEARER_METERS &&
    longestWay(world, fix, position) <= maxMeters
  );
}

/** Whether the stop is still ahead of the vehicle, but before this place on the line. */
function isBefore(
  { line }: TownDirection,
  { alongMeters }: PlaceOnLine,
  stop: PlaceOnLine,
  place: Point,
): boolean {
  const metersToStop = stop.alongMeters - alongMeters;
  return metersToStop >= 0 && metersToStop < metersUntil(line, alongMeters, place);
}

const rejoinPlan = (world: World, fix: Point, { point }: PlaceOnLine): RejoinPlan => ({
  id: newId('plan'),
  kind: 'REJOIN',
  position: point,
  label: 'Vuelve al trayecto',
  anchor: point,
  // The phone keeps this limit. The way may get longer until the driver finds a place to turn.
  maxMeters: 2 * longestWay(world, fix, point),
});

const longestWay = ({ life }: World, from: Point, to: Point) =>
  Math.round(1.25 * drivingWay(life, from, to).meters + 100);

type Leading = Exclude<NavigationPlan, { kind: 'WAIT' }>;
type WithoutId<Plan> = Plan extends unknown ? Omit<Plan, 'id'> : never;

function withId({ id }: TownDirection, isNext: boolean, plan: WithoutId<Leading>): NavigationPlan {
  const { kind, position, stopId } = plan;
  const place = [position.lat.toFixed(5), position.lng.toFixed(5)];
  const what = [id, kind, stopId, ...place, isNext].join();
  const hash = createHash('sha256').update(what).digest('hex');
  return { ...plan, id: `plan-${hash.slice(0, 16)}` } as NavigationPlan;
}
