import { distanceMeters, headingDegrees, pointAlong, SLOWEST_DRIVE } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';

import { newId } from '../ids';
import { notFound, notNow } from '../refusal';
import { FRESH_MS } from '../rides/approach';
import type { Ride } from '../rides/ride';
import { BACK_METERS, followOnLine, placeOnLine } from '../town/onLine';
import { directionToZone, opposite } from '../town/trayectos';
import type { TownDirection } from '../town/trayectos';
import { tellsNearby } from '../units/accuracy';
import { isLeap } from '../units/motion';
import type { Fix, Unit } from '../units/unit';
import type { World } from '../world';
import { NEW_JOURNEY } from './journey';
import type { Journey, JourneyMoment } from './journey';

/** Radius of the zone around each end of a line. */
export const ZONE_METERS = 350;
/** A vehicle that stands at the edge of such a zone may seem to be this far outside. */
const EDGE_METERS = 100;
/** A vehicle that has hardly moved for this long isn't just at a traffic light. */
const WAITING_MS = 60_000;
/**
 * A vehicle this close to the end of its line is at the last stop. Further away, it may be held up
 * just before it, but not for this long.
 */
const [LAST_STOP_METERS, HELD_UP_MS] = [100, 3 * 60_000];
const MOST_SEATS = 8;
const LATELY_MS = 6 * 60 * 60_000;

/**
 * The unit's current journey. It ends with the workday at the latest, and if the town no longer has
 * its line after an update.
 */
export const journeyOf = (world: World, unit: Unit): Journey | undefined =>
  world
    .journeysOfUnit(unit.id)
    .find(({ workdayId, zoneId }) => workdayId === unit.workday?.id && directionToZone(zoneId));

export function needJourney(world: World, unit: Unit): Journey {
  const journey = journeyOf(world, unit);
  if (journey) return journey;
  throw notNow('Tu unidad no tiene un recorrido activo.');
}

/**
 * All rides of the journey, except those that ended hours ago. Some drivers never end their
 * workday, and their phone loads the journey every few seconds, so it would get slower each week.
 */
export const ridesOf = (world: World, journey: Journey): readonly Ride[] =>
  world
    .ridesOfJourney(journey.id)
    .filter(({ endedAt }) => endedAt === null || world.clock.now() - endedAt < LATELY_MS);

export const directionOf = (journey: Journey): TownDirection => {
  const direction = directionToZone(journey.zoneId);
  if (!direction) throw notFound('No encontramos ese sentido.');
  return direction;
};

export function momentOf(world: World, journey: Journey): JourneyMoment {
  const known = world.journeyMoments.get(journey.id);
  if (known) return known;
  const moment: JourneyMoment = {
    offers: [],
    restsUntil: new Map(),
    heard: new Map(),
    bundle: null,
    acceptedBundle: null,
    rejectedBatchId: null,
    guidance: null,
    noGuidanceUntil: 0,
    idleSince: null,
    atTerminalSince: null,
    stretch: null,
    reachedMeters: 0,
    filledMeters: 0,
    rejoin: null,
  };
  world.journeyMoments.set(journey.id, moment);
  return moment;
}

interface Start {
  zoneId: string;
  seatCapacity?: number;
  hasAir?: boolean;
}

export function startJourney(world: World, unit: Unit, start: Start): Journey {
  const running = journeyOf(world, unit);
  if (running) return running;
  const { workday } = unit;
  if (!workday || workday.paused) throw notNow('Activa tu unidad antes de iniciar el recorrido.');
  mustLeadTo(unit, start.zoneId);
  const journey = world.journeys.add({
    ...NEW_JOURNEY,
    id: newId('recorrido'),
    unitId: unit.id,
    workdayId: workday.id,
    zoneId: start.zoneId,
    seatCapacity: Math.min(start.seatCapacity ?? unit.capacity, unit.capacity, MOST_SEATS),
    hasAir: unit.hasAirConditioning && (start.hasAir ?? true),
    startedAt: world.clock.now(),
  });
  joinLine(world, unit);
  world.raise({ type: 'journey-changed', unit });
  return journey;
}

/** Puts the vehicle on its line. It points along the line until its phone reports a heading. */
export function joinLine(world: World, unit: Unit): void {
  const journey = journeyOf(world, unit);
  const fix = world.fixes.get(unit.id);
  if (!journey || !fix) return;
  const { line } = directionOf(journey);
  const { alongMeters } = placeOnLine(line, fix);
  const beside = (meters: number) => pointAlong(line, alongMeters + meters);
  const place = { ...fix, heading: fix.heading || headingDegrees(beside(-5), beside(5)) };
  world.fixes.set(unit.id, place);
  followLine(world, unit, place);
}

/** Notes where the vehicle is on its line after it has moved. */
export function followLine(world: World, unit: Unit, fix: Fix, last?: Fix): void {
  const journey = journeyOf(world, unit);
  if (!journey) return;
  const direction = directionOf(journey);
  const moment = momentOf(world, journey);
  // A phone may report a wrong position for a moment, even with a good accuracy.
  const isWrong = last !== undefined && isLeap(last, fix);
  const reached = followOnLine(fix, {
    direction,
    back: opposite(direction),
    reached: moment.reachedMeters,
    moved: last && !isWrong ? distanceMeters(last, fix) : 0,
  });
  // Rides that end here are saved with this place.
  fix.along = placeOnLine(direction.line, fix).alongMeters;
  if (isWrong) return;
  moment.reachedMeters = reached;
  if (!tellsNearby(fix)) return;
  const { atTerminalSince } = moment;
  const slackMeters = atTerminalSince === null ? 0 : EDGE_METERS;
  const isAtTerminal =
    isNearStart(direction, fix, slackMeters) || isNearEnd(direction, fix, slackMeters);
  moment.atTerminalSince = isAtTerminal ? (atTerminalSince ?? fix.at) : null;
}

export function endJourney(world: World, unit: Unit): void {
  const journey = journeyOf(world, unit);
  if (!journey) return;
  mustBeEmpty(world, unit, 'Completa los viajes activos antes de finalizar.');
  world.journeys.remove(journey.id);
  world.journeyMoments.delete(journey.id);
  world.raise({ type: 'journey-changed', unit });
}

export function headFor(world: World, unit: Unit, zoneId: string): Journey {
  const journey = needJourney(world, unit);
  if (journey.zoneId === zoneId) return journey;
  mustLeadTo(unit, zoneId);
  mustBeEmpty(world, unit, 'Completa los viajes activos antes de cambiar de sentido.');
  turn(world, unit, journey, zoneId);
  const fix = world.fixes.get(unit.id);
  if (fix) {
    const sessionId = unit.workday?.sessionId ?? null;
    // The stretch itself only begins with the next position.
    const [from, furthest] = [Infinity, -Infinity];
    momentOf(world, journey).stretch = { sessionId, mustTurn: true, from, furthest, fix };
  }
  return journey;
}

export function turn(world: World, unit: Unit, journey: Journey, zoneId: string): void {
  // A driver may choose the direction that ends where they are, to pick somebody up on the way
  // first. Set `isAtEnd` at once, so that this doesn't count as an arrival.
  const fix = world.fixes.get(unit.id);
  const direction = directionToZone(zoneId);
  const isAtEnd = !!fix && !!direction && isNearEnd(direction, fix, 0);
  const alongMeters = fix && direction ? placeOnLine(direction.line, fix).alongMeters : 0;
  world.journeys.update(journey, { zoneId, isAtEnd, branchStopId: null });
  Object.assign(momentOf(world, journey), {
    offers: [],
    guidance: null,
    idleSince: null,
    stretch: null,
    reachedMeters: alongMeters,
    filledMeters: alongMeters,
    rejoin: null,
  });
  world.raise({ type: 'journey-changed', unit });
}

export function setJourney(
  world: World,
  unit: Unit,
  changes: Partial<Pick<Journey, 'manualFull' | 'turnsByItself'>>,
): Journey {
  const journey = needJourney(world, unit);
  // Under the roof of a terminal, the phone may hardly know where it is. If the arrival only counted
  // when the vehicle leaves, it would open the seats that have filled up there. The vaguer the
  // position is, the nearer it must be, since a unit may also fill up shortly before the terminal.
  const fix = world.fixes.get(unit.id);
  const isThereByNow = fix && isNearEnd(directionOf(journey), fix, -(fix.accuracy ?? 0) / 2);
  if (changes.manualFull && isThereByNow) followLeg(world, unit, fix);
  if (changes.manualFull && fix) {
    const moment = momentOf(world, journey);
    const { alongMeters } = placeOnLine(directionOf(journey).line, fix);
    moment.filledMeters = Math.max(moment.stretch?.furthest ?? 0, alongMeters);
  }
  world.journeys.update(journey, changes);
  if (changes.turnsByItself) turnAtEnd(world, unit);
  world.raise({ type: 'journey-changed', unit });
  return journey;
}

function mustLeadTo(unit: Unit, zoneId: string): void {
  const direction = directionToZone(zoneId);
  if (!direction) throw notFound('No encontramos ese sentido.');
  if (direction.trayecto.id !== unit.routeId) {
    throw notNow('Ese sentido pertenece a otro trayecto.');
  }
}

export function mustBeEmpty(world: World, unit: Unit, message: string): void {
  if (world.acceptedRides(unit.id).length > 0) throw notNow(message);
}

export const isInZone = (end: Point | undefined, place: Point, slackMeters = 0): boolean =>
  end !== undefined && distanceMeters(end, place) <= ZONE_METERS + slackMeters;

/**
 * Whether a vehicle is near the beginning of its direction. A line that goes round a district may
 * pass there again later.
 */
export const isNearStart = ({ line }: TownDirection, place: Point, slackMeters = 0): boolean =>
  isInZone(line[0], place, slackMeters) &&
  placeOnLine(line, place).alongMeters <= BACK_METERS + slackMeters;

export const isNearEnd = (
  { line, lengthMeters }: TownDirection,
  place: Point,
  slackMeters: number,
): boolean =>
  isInZone(line.at(-1), place, slackMeters) &&
  lengthMeters - placeOnLine(line, place).alongMeters <= BACK_METERS + slackMeters;

/** Whether a vehicle has arrived at the end of its direction, or is still there. */
const isThere = (journey: Journey, place: Point): boolean =>
  isNearEnd(directionOf(journey), place, journey.isAtEnd ? EDGE_METERS : 0);

/**
 * Whether the vehicle has surely driven forward since its journey turned, and left behind those who
 * wait near the beginning of the line. Each position may be off by twice its reported accuracy. A
 * vehicle that stands there for long hasn't left anybody behind: it waits until it has filled up.
 */
export function hasSetOut(world: World, journey: Journey): boolean {
  const { stretch } = momentOf(world, journey);
  if (!stretch || isWaiting(world, journey, stretch.fix)) return false;
  const { alongMeters } = placeOnLine(directionOf(journey).line, stretch.fix);
  return alongMeters - 2 * (stretch.fix.accuracy ?? Infinity) > stretch.from;
}

/**
 * Whether the vehicle has hardly moved lately, and stands. A parked phone sends no positions. Once a
 * passenger has got on for whom the driver had stopped, the vehicle will soon drive on.
 */
function isWaiting(world: World, { unitId }: Journey, fix: Fix, longMs = WAITING_MS): boolean {
  const now = world.clock.now();
  const stands = (fix.speed ?? 0) < SLOWEST_DRIVE || now - fix.at > FRESH_MS;
  const movedAt = world.stretchStarts.get(unitId)?.at ?? 0;
  const isLong = (since: number | null) => now - (since ?? 0) > longMs;
  return (
    stands &&
    isLong(movedAt) &&
    world.acceptedRides(unitId).every(({ boardedAt }) => isLong(boardedAt))
  );
}

/**
 * Since when the vehicle has been where its direction begins, or null if it isn't there. In many
 * towns, vehicles queue there, and each one leaves when it is full. After a break, it queues anew.
 */
export function queuesSince(world: World, unit: Unit, journey: Journey): number | null {
  const { atTerminalSince } = momentOf(world, journey);
  const fix = world.fixes.get(unit.id);
  const isAtStart = fix && isNearStart(directionOf(journey), fix, EDGE_METERS);
  if (atTerminalSince === null || !isAtStart || hasSetOut(world, journey)) return null;
  return Math.max(atTerminalSince, unit.workday?.changedAt ?? 0);
}

/** Whether the vehicle stands where its direction begins, and may stay there for long. */
export function isQueueing(world: World, journey: Journey): boolean {
  const fix = world.fixes.get(journey.unitId);
  return !!fix && isNearStart(directionOf(journey), fix) && isWaiting(world, journey, fix);
}

/** Whether the vehicle has left the end of its direction before the journey could turn. */
export const isOnWayBack = (journey: Journey, place: Point): boolean =>
  journey.isAtEnd && !isThere(journey, place);

/**
 * Whether everybody must have got off at the end of the direction: the vehicle has stood there for a
 * while, or is on its way back.
 */
export function isEmptyByNow(world: World, journey: Journey): boolean {
  const fix = world.fixes.get(journey.unitId);
  if (!fix || !journey.isAtEnd) return false;
  const last = directionOf(journey).line.at(-1);
  const isAtLastStop = last !== undefined && distanceMeters(last, fix) <= LAST_STOP_METERS;
  const longMs = isAtLastStop ? WAITING_MS : HELD_UP_MS;
  return isOnWayBack(journey, fix) || isWaiting(world, journey, fix, longMs);
}

/**
 * Counts each arrival at the end of the direction, where the journey turns. A driver may already be
 * on the way back when they confirm the last drop-off. Everybody gets off there, so a unit that was
 * marked as full has seats again, even if its driver forgets to say so. The callers decide how vague
 * the position may be.
 */
export function followLeg(world: World, unit: Unit, fix: Fix): void {
  const journey = journeyOf(world, unit);
  if (!journey) return;
  const direction = directionOf(journey);
  const isEmpty = world.acceptedRides(unit.id).length === 0;
  // The driver may only confirm the last drop-off at the other end, after driving all the way back.
  const isBack = journey.isAtEnd && isNearStart(direction, fix);
  const mustStillTurn = !isEmpty && journey.isAtEnd && !isBack;
  const isAtEnd = mustStillTurn || isThere(journey, fix);
  if (isAtEnd === journey.isAtEnd) return;
  const opensSeats = journey.manualFull && (isAtEnd || isBack);
  world.journeys.update(journey, {
    isAtEnd,
    ...(isAtEnd && { legs: journey.legs + 1 }),
    ...(opensSeats && { manualFull: false }),
  });
  // Otherwise, the journey would turn once the drop-off is confirmed, as if the vehicle came back now.
  if (isBack) momentOf(world, journey).stretch = null;
  turnAtEnd(world, unit);
  if (opensSeats) world.raise({ type: 'journey-changed', unit });
}

/**
 * Called when a passenger gets on. The driver may have come back for them, even from the end of the
 * direction, and now heads for that end again.
 */
export function headOnWith(world: World, { journeyId }: Ride): void {
  const journey = world.journeys.get(journeyId ?? '');
  if (!journey) return;
  if (journey.isAtEnd) world.journeys.update(journey, { isAtEnd: false });
  const { stretch } = momentOf(world, journey);
  if (stretch) stretch.furthest = stretch.from;
}

/**
 * Turns a journey that has arrived at the end of its direction, as soon as the unit has no
 * passengers.
 */
export function turnAtEnd(world: World, unit: Unit): void {
  const journey = journeyOf(world, unit);
  if (!journey?.isAtEnd || !journey.turnsByItself || world.acceptedRides(unit.id).length > 0)
    return;
  const back = opposite(directionOf(journey));
  if (back) turn(world, unit, journey, back.zoneId);
}
