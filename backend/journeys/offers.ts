import { isCreditBlocked } from '../finance/credit';
import { notNow } from '../refusal';
import { aimOf, giveUpAim, isPromisedBy, OFFER_MS, refuseRide } from '../rides/aim';
import type { Ride } from '../rides/ride';
import { matchRide } from '../rides/rides';
import { placeOnLine } from '../town/onLine';
import { lastSeen } from '../units/lastSeen';
import type { Unit } from '../units/unit';
import { isAtWheel } from '../units/wheel';
import type { World } from '../world';
import type { Journey } from './journey';
import { directionOf, journeyOf, momentOf, needJourney } from './journeys';
import { metersAhead, obstacleFor } from './obstacle';
import type { Awareness } from './obstacle';
import { seatsOf } from './seats';
import { isOpen, nextStop, stopsOf } from './stops';

const REST_MS = 20_000;
/** This close to a stop the driver gets no offers: an open one covers the stop's buttons. */
const QUIET_METERS = 300;

export const GONE = 'La solicitud ya no está disponible.';

/** Whether the unit could be offered any ride at this moment, seats and place of the ride aside. */
export function canTakeOffers(world: World, unit: Unit): boolean {
  const journey = journeyOf(world, unit);
  const seen = lastSeen(world, unit);
  if (!journey || unit.workday?.paused !== false) return false;
  if (!seen || seen.isLost || seen.isElsewhere) return false;
  if (seatsOf(world, journey).seatsAvailable === 0) return false;
  return !isCreditBlocked(world, unit.driverId) && !isBusyAtStop(world, unit, journey);
}

/** Whether the unit can take this ride now, whatever else it is offered. */
export function fits(world: World, unit: Unit, ride: Ride, driver: Awareness = 'UNAWARE'): boolean {
  // Drivers can't take their own rides: they would be paid, rated and rewarded for nothing.
  if (ride.status !== 'SEARCHING' || ride.passengerId === unit.driverId) return false;
  const aim = aimOf(world, ride);
  if ((aim && aim !== unit.id) || ride.excludedUnitId === unit.id) return false;
  const awareness = aim ? 'ASKED' : driver;
  const isPromised = isPromisedBy(world, ride, unit);
  return obstacleFor(world, unit, ride, isPromised ? 'PROMISED' : awareness) === null;
}

/** Tells passengers who asked for this unit alone as soon as it can't take them any more. */
export function releaseWhoAsked(world: World, unit: Unit): void {
  // Simulated vehicles decide for themselves.
  if (world.vehicles.has(unit.id)) return;
  for (const ride of world.ridesAskedOf(unit.id)) {
    // As with a promised ride, a vehicle that is a little beyond the meeting point hasn't left them yet.
    const obstacle = obstacleFor(world, unit, ride, 'PROMISED');
    if (obstacle) giveUpAim(world, ride, obstacle);
  }
}

function isBusyAtStop(world: World, unit: Unit, journey: Journey): boolean {
  const stops = stopsOf(world.ridesAboard(unit.id));
  const next = nextStop(stops);
  const fix = world.fixes.get(unit.id);
  if (!next || !fix) return false;
  const { alongMeters } = placeOnLine(directionOf(journey).line, fix);
  return stops.some((stop) => {
    // Several may wait at one place. Their driver may also have driven on without a word about them.
    const isAwaited = stop.type === 'PICKUP' && stop.status === 'ARRIVED';
    const isNext = stop === next && isOpen(stop) && !stop.isFlexible;
    return (isAwaited || isNext) && Math.abs(stop.along - alongMeters) <= QUIET_METERS;
  });
}

/**
 * Brings the unit's offers up to date, and tells the driver what has changed. Nearest pickup first, and last those
 * whom the driver has just passed: the first offer is the one that opens.
 */
export function updateOffers(world: World, unit: Unit): readonly Ride[] {
  const journey = journeyOf(world, unit);
  if (!journey) return [];
  const now = world.clock.now();
  const moment = momentOf(world, journey);
  const isBusy = isBusyAtStop(world, unit, journey);
  const isRead = (ride: Ride) =>
    isShown(world, unit, ride) && moment.offers.some(({ rideId }) => rideId === ride.id);
  const passed = new Set<string>();
  const isOffered = (ride: Ride): boolean => {
    if (journey.rejected.includes(ride.id)) return false;
    if (fits(world, unit, ride)) return true;
    // A driver who reads an offer may stop for it a little beyond the meeting point: it mustn't vanish meanwhile.
    if (!isRead(ride) || !fits(world, unit, ride, 'ASKED')) return false;
    passed.add(ride.id);
    return true;
  };
  const fitting = isBusy ? [] : world.searchingRides(directionOf(journey).id).filter(isOffered);

  const offers = fitting.flatMap((ride) => {
    const standing = moment.offers.find(({ rideId }) => rideId === ride.id);
    if (standing && standing.expiresAt > now) return [standing];
    if (standing) moment.restsUntil.set(ride.id, now + REST_MS);
    const isResting = (moment.restsUntil.get(ride.id) ?? 0) > now;
    // The passenger may give up searching before the driver's time is over.
    const expiresAt = Math.min(now + OFFER_MS, ride.expiresAt);
    return isResting ? [] : [{ rideId: ride.id, expiresAt }];
  });
  const ids = (list: typeof offers | typeof moment.offers) =>
    list.map(({ rideId }) => rideId).join();
  const hasChanged = ids(offers) !== ids(moment.offers);
  moment.offers = offers;
  if (hasChanged) {
    // Whoever is left of a group may stand alone now, and then no group tells of them any more.
    for (const id of moment.grouped) moment.announced.delete(id);
    moment.grouped.clear();
  }

  const offered = offers.flatMap(({ rideId }) => world.rides.get(rideId) ?? []);
  for (const ride of offered) {
    if (moment.announced.has(ride.id)) continue;
    moment.announced.add(ride.id);
    world.raise({ type: 'ride-offered', unit, ride });
  }
  if (hasChanged) world.raise({ type: 'journey-changed', unit });
  return offered
    .map((ride) => ({ ride, ahead: metersAhead(world, unit, ride) }))
    .sort(
      (a, b) => Number(passed.has(a.ride.id)) - Number(passed.has(b.ride.id)) || a.ahead - b.ahead,
    )
    .map(({ ride }) => ride);
}

/**
 * Notes which offers the driver's app was sent: it shows them, and tells of new ones by itself. On a phone that
 * isn't in the vehicle the driver sees none of them.
 */
export function markShown(
  world: World,
  unit: Unit,
  sessionId: string,
  rides: readonly Ride[],
  as: 'shown' | 'grouped' = 'shown',
): void {
  const journey = journeyOf(world, unit);
  if (!journey || !unit.workday || !isAtWheel(unit.workday, { sessionId })) return;
  rides.forEach(({ id }) => momentOf(world, journey)[as].add(id));
}

function isShown(world: World, unit: Unit, { id }: Ride): boolean {
  const journey = journeyOf(world, unit);
  const moment = journey && momentOf(world, journey);
  return moment !== undefined && (moment.shown.has(id) || moment.grouped.has(id));
}

/** All others are forgotten: some drivers never end their day, and a journey is written with all that it notes. */
const stillSearching = (world: World, rideIds: readonly string[]): string[] =>
  rideIds.filter((id) => world.rides.get(id)?.status === 'SEARCHING');

/** Whether the driver's phone gets a notice of this request now: once, also over a restart. */
export function takeNotice(world: World, unit: Unit, ride: Ride): boolean {
  const journey = journeyOf(world, unit);
  if (!journey || ride.status !== 'SEARCHING') return false;
  if (isShown(world, unit, ride) && !isPromisedBy(world, ride, unit)) return false;
  if (journey.noticed.includes(ride.id) || journey.rejected.includes(ride.id)) return false;
  world.journeys.update(journey, { noticed: [...stillSearching(world, journey.noticed), ride.id] });
  return true;
}

export const offerOf = (world: World, journey: Journey, ride: Ride) =>
  momentOf(world, journey).offers.find(({ rideId }) => rideId === ride.id);

/** Asks whether the ride still fits, not whether its offer still stands. */
export function acceptRide(world: World, unit: Unit, ride: Ride): Journey {
  const journey = needJourney(world, unit);
  const isOurs = ride.journeyId === journey.id;
  if (isOurs && (ride.status === 'MATCHED' || ride.boardedAt)) return journey;
  if (!fits(world, unit, ride, 'ASKED')) throw notNow(GONE);
  matchRide(world, ride, unit, journey.id);
  updateOffers(world, unit);
  return journey;
}

export function rejectRides(world: World, unit: Unit, rideIds: readonly string[]): void {
  const journey = needJourney(world, unit);
  const searching = stillSearching(world, rideIds);
  if (searching.some((id) => !journey.rejected.includes(id))) {
    const rejected = new Set([...stillSearching(world, journey.rejected), ...searching]);
    world.journeys.update(journey, { rejected: [...rejected] });
  }
  for (const id of searching) {
    const ride = world.rides.get(id);
    if (ride) refuseRide(world, ride, unit);
  }
  updateOffers(world, unit);
}
