import { isPromisedBy, othersFrom } from '../rides/aim';
import { directionOfRide } from '../rides/ride';
import type { Ride, Search } from '../rides/ride';
import { searchBriefly, searchLonger, searchOn } from '../rides/rides';
import { directionsOf } from '../town/trayectos';
import { isAway } from '../tracking/away';
import { inOrder, secondsUntil } from '../tracking/coming';
import {
  isInReach,
  SHORT_WAIT_SECONDS,
  waitAfterTurn,
  waitFor,
  walkSecondsOf,
} from '../tracking/reach';
import type { Walker } from '../tracking/reach';
import { sightOf } from '../tracking/sight';
import { townView } from '../tracking/townView';
import type { Unit } from '../units/unit';
import type { World } from '../world';
import { fits } from './availability';
import { directionOf, journeyOf } from './journeys';
import { obstacleFor } from './obstacle';
import { isAtPickup, isBusyAtStop, isCollectingAtStop } from './stopsNear';

/** How long the drivers who have been asked may take before another one is asked, too. */
const NEXT_MS = 20_000;
/**
 * Every vehicle looks for offers all the time, so their order is only calculated this often. After a
 * minute, the nearest drivers have been asked, and it isn't urgent. In a full town, thousands of
 * passengers may be searching.
 */
const ORDER_MS = { first: 1000, later: 5000 };
const FIRST_MS = 60_000;
/**
 * How long before its end a search is extended. The passenger's app must know about it before its
 * countdown ends, and a driver who leaves a stop just before that needs time to answer.
 */
const ENDING_MS = 30_000;

/**
 * Whether the unit's driver is asked for the ride. The first one is the next to arrive whom the
 * passenger can reach, and another one follows every 20 seconds. A driver who has been asked keeps
 * the request, even if a nearer vehicle becomes free.
 */
export function isAsked(world: World, unit: Unit, ride: Ride): boolean {
  const search = searchOf(world, ride);
  if (ride.aimedUnitId === unit.id || search.asked.has(unit.id)) return true;
  const openMs = Math.max(0, world.clock.now() - othersFrom(world, ride));
  const count = 1 + Math.floor(openMs / NEXT_MS);
  for (const id of orderOf(world, ride, search, openMs).slice(0, count)) search.asked.add(id);
  return search.asked.has(unit.id) || isPromisedBy(world, ride, unit);
}

function searchOf(world: World, ride: Ride): Search {
  const known = world.searches.get(ride.id);
  if (known) return known;
  const walkSeconds = walkSecondsOf(world, ride);
  const search: Search = { walkSeconds, asked: new Set(), order: [], orderedAt: -Infinity };
  world.searches.set(ride.id, search);
  return search;
}

function orderOf(world: World, ride: Ride, search: Search, openMs: number): readonly string[] {
  const now = world.clock.now();
  const pause = openMs < FIRST_MS ? ORDER_MS.first : ORDER_MS.later;
  if (Math.abs(now - search.orderedAt) >= pause) {
    search.order = unitsInOrder(world, ride);
    search.orderedAt = now;
  }
  return search.order;
}

/**
 * Called when a unit may have filled up. Gives those who have lost their seat in it more time, if
 * no other vehicle is coming whose driver could be asked.
 */
export function awaitNext(world: World, unit: Unit): void {
  // Simulated drivers aren't asked.
  const sighting = world.vehicles.has(unit.id) ? undefined : sightOf(world, unit);
  if (!sighting) return;
  for (const ride of world.searchingRides(sighting.direction.id)) {
    if (!isForNext(world, ride)) continue;
    // The order is empty while all drivers are busy at their stops, and while only the driver whose
    // vehicle an automatic request has found is asked.
    const { order = [] } = world.searches.get(ride.id) ?? {};
    const couldTake = order.length === 0 || order.includes(unit.id);
    if (!couldTake || obstacleFor(world, unit, ride) !== 'FULL') continue;
    const walker = searcherOf(world, ride);
    // Passengers who can't reach a vehicle that has just turned would only search longer in vain.
    if (!walker || !isInReach(waitAfterTurn(sighting, walker))) continue;
    const hasOther = unitsInOrder(world, ride).some((id) => !isAway(world, id));
    if (!hasOther) searchLonger(world, ride);
  }
}

/**
 * Called when a unit's journey may have ended. If it was the last one at work on its line, nobody
 * there waits for a quarter of an hour: a new request would be refused by now.
 */
export function awaitNobody(world: World, unit: Unit): void {
  const { routeId } = unit;
  if (!routeId || journeyOf(world, unit)) return;
  const isLast = world
    .unitsOnRoute(routeId)
    .every((other) => other === unit || !(other.workday?.paused || sightOf(world, other)));
  if (!isLast) return;
  for (const { id } of directionsOf(routeId)) {
    for (const ride of world.searchingRides(id)) {
      if (ride.agreedAt === undefined) searchBriefly(world, ride);
    }
  }
}

/**
 * Called every second. While the unit's driver is busy at a stop, they can't answer requests, or
 * collect the fares first. If they could take passengers after that whose searches are about to end,
 * extends these.
 */
export function awaitBusyDriver(world: World, unit: Unit): void {
  const journey = journeyOf(world, unit);
  if (!journey) return;
  const soon = world.clock.now() + ENDING_MS;
  const ending = world
    .searchingRides(directionOf(journey).id)
    .filter((ride) => ride.expiresAt <= soon && canSearchOn(world, ride));
  if (ending.length === 0) return;
  const isBusy = isBusyAtStop(world, unit) || isCollectingAtStop(world, unit);
  const sighting = isBusy && sightOf(world, unit);
  if (!sighting) return;
  for (const ride of ending) {
    if (journey.rejected.includes(ride.id) || !fits(world, unit, ride)) continue;
    const walker = searcherOf(world, ride);
    if (walker && isInReach(waitFor(world, sighting, walker))) searchOn(world, ride);
  }
}

/** Whether the passenger wants any vehicle, as soon as possible. */
const isForNext = (world: World, ride: Ride): boolean =>
  (ride.isAutomatic || ride.aimedUnitId === null) && canSearchOn(world, ride);

/** Whether the search may still be extended. Reserved rides have their own time. */
const canSearchOn = (world: World, ride: Ride): boolean =>
  ride.agreedAt === undefined &&
  !ride.isUncertain &&
  // Simulated passengers soon ask for another ride.
  !world.accounts.get(ride.passengerId)?.isSimulated;

/** The passenger of a ride that is still searching. */
export function searcherOf(world: World, ride: Ride): Walker | undefined {
  const direction = directionOfRide(ride);
  const { walkSeconds } = searchOf(world, ride);
  return direction && { direction, point: ride.meetingPoint, walkSeconds };
}

/**
 * The units whose drivers can be asked now, in the order in which they arrive. Those that would have
 * to wait for long come later. Those that take no offers at the moment, or are away from their line,
 * come last.
 */
function unitsInOrder(world: World, ride: Ride): string[] {
  const walker = searcherOf(world, ride);
  if (!walker) return [];
  const able = townView(world)
    .filter(({ direction, unit }) => direction.id === walker.direction.id && canAsk(unit))
    .map((sighting) => {
      const wait = waitFor(world, sighting, walker);
      const canAnswer = sighting.isQuick || isAtPickup(sighting.stops, ride);
      const isReady = canAnswer && !isAway(world, sighting.unit.id);
      const rank = isReady ? Number(wait > SHORT_WAIT_SECONDS) : 2;
      const seconds = secondsUntil(world, sighting, walker) ?? Infinity;
      return { sighting, wait, rank, seconds };
    })
    .filter(({ wait }) => isInReach(wait));
  return inOrder(able)
    .sort((a, b) => a.rank - b.rank)
    .map(({ sighting }) => sighting.unit.id);

  /** Simulated drivers aren't asked, because `takeRides` decides for them. */
  function canAsk(unit: Unit): boolean {
    const hasRefused = journeyOf(world, unit)?.rejected.includes(ride.id);
    return !hasRefused && !world.vehicles.has(unit.id) && fits(world, unit, ride);
  }
}
