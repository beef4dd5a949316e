import { notNow } from '../refusal';
import { canStillCome, giveUpAim, isPromisedBy, OFFER_MS, refuseRide } from '../rides/aim';
import type { Ride } from '../rides/ride';
import { matchRide } from '../rides/rides';
import type { Unit } from '../units/unit';
import { isAtWheel } from '../units/wheel';
import type { World } from '../world';
import { isAsked } from './asking';
import { fits } from './availability';
import type { Journey, JourneyMoment, Offer } from './journey';
import { directionOf, journeyOf, momentOf, needJourney } from './journeys';
import { metersAhead, obstacleFor } from './obstacle';
import { BESIDE_METERS, isAtPickup, isCollectingAtStop, stopsNear } from './stopsNear';

const REST_MS = 20_000;

export const GONE = 'La solicitud ya no está disponible.';

/**
 * Gives up on the unit for passengers who asked only for it, as soon as it can't take them any
 * more. Their search then ends, or goes on with other drivers.
 */
export function releaseWhoAsked(world: World, unit: Unit): void {
  // Simulated vehicles decide for themselves.
  if (world.vehicles.has(unit.id)) return;
  for (const ride of world.ridesAskedOf(unit.id)) {
    // As with a reserved ride, a vehicle that is a little past the meeting point hasn't missed them
    // yet.
    const obstacle = obstacleFor(world, unit, ride, 'PROMISED');
    if (obstacle && !canStillCome(world, ride, obstacle)) giveUpAim(world, ride, obstacle);
  }
}

/**
 * Updates the unit's offers, and tells the driver if they have changed. The first offer is the one
 * that opens: the driver's reserved passenger or, without one, the nearest pickup. Passengers whom
 * the driver has just passed come last.
 */
export function updateOffers(world: World, unit: Unit): readonly Ride[] {
  const journey = journeyOf(world, unit);
  if (!journey) return [];
  const moment = momentOf(world, journey);
  const stops = stopsNear(world, unit, journey);
  const isCollecting = isCollectingAtStop(world, unit);
  // Those who wait at the next stop, too, are offered until the vehicle is there. Their card covers no
  // button that the driver needs before.
  const canOffer = (ride: Ride) =>
    stops.length === 0 ||
    (isAtPickup(stops, ride) && metersAhead(world, unit, ride) > BESIDE_METERS);
  const offered = fittingRides(world, unit, journey, canOffer).flatMap(({ ride, isPassed }) => {
    const isPromised = isPromisedBy(world, ride, unit);
    const offer = offerNow(world, moment, ride, isPromised || isCollecting);
    if (!offer) return [];
    return [{ ride, isPassed, isPromised, offer, ahead: metersAhead(world, unit, ride) }];
  });
  const before = moment.offers;
  moment.offers = offered.map(({ offer }) => offer);
  tellOfOffers(world, unit, journey, before);
  if (stops.length > 0) tellOfPromised(world, unit, journey);
  return offered
    .sort(
      (a, b) =>
        Number(a.isPassed) - Number(b.isPassed) ||
        Number(b.isPromised) - Number(a.isPromised) ||
        a.ahead - b.ahead,
    )
    .map(({ ride }) => ride);
}

/**
 * The rides that the unit could take now, and whether the driver has just passed their passengers.
 */
function fittingRides(
  world: World,
  unit: Unit,
  journey: Journey,
  canOffer: (ride: Ride) => boolean,
) {
  const moment = momentOf(world, journey);
  return world.searchingRides(directionOf(journey).id).flatMap((ride) => {
    if (!canOffer(ride)) return [];
    if (journey.rejected.includes(ride.id) || !isAsked(world, unit, ride)) return [];
    if (fits(world, unit, ride)) return [{ ride, isPassed: false }];
    // A driver who reads an offer may stop for it a little past the meeting point, so it mustn't
    // disappear in the meantime.
    const isRead = isShown(moment, ride) && moment.offers.some(({ rideId }) => rideId === ride.id);
    return isRead && fits(world, unit, ride, 'ASKED') ? [{ ride, isPassed: true }] : [];
  });
}

/**
 * The current offer of the ride, or a new one. When an offer expires, the ride isn't offered again
 * for a while. With `isKept`, it is offered again at once: its driver has accepted the reservation,
 * or still collects fares at the stop and can't answer yet.
 */
function offerNow(
  { clock }: World,
  moment: JourneyMoment,
  ride: Ride,
  isKept: boolean,
): Offer | null {
  const now = clock.now();
  const standing = moment.offers.find(({ rideId }) => rideId === ride.id);
  if (standing && standing.expiresAt > now) return standing;
  if (standing && !isKept) moment.restsUntil.set(ride.id, now + REST_MS);
  if ((moment.restsUntil.get(ride.id) ?? 0) > now) return null;
  return { rideId: ride.id, expiresAt: now + OFFER_MS };
}

function tellOfOffers(world: World, unit: Unit, journey: Journey, before: readonly Offer[]): void {
  const { offers, heard } = momentOf(world, journey);
  const ids = (list: readonly Offer[]) => list.map(({ rideId }) => rideId).join();
  for (const { rideId } of offers) {
    if (heard.get(rideId) === 'EARLY') forgetNotice(world, journey, rideId);
    const ride = world.rides.get(rideId);
    if (!ride || heard.has(rideId)) continue;
    heard.set(rideId, 'TOLD');
    world.raise({ type: 'ride-offered', unit, ride });
  }
  if (ids(offers) !== ids(before)) world.raise({ type: 'journey-changed', unit });
}

/**
 * Announces the reserved passenger of a driver who is at a stop. No offer may cover the stop's
 * buttons, but the passenger's search goes on.
 */
function tellOfPromised(world: World, unit: Unit, journey: Journey): void {
  const { heard } = momentOf(world, journey);
  for (const ride of world.searchingRides(directionOf(journey).id)) {
    if (heard.has(ride.id) || !isPromisedBy(world, ride, unit) || !fits(world, unit, ride))
      continue;
    heard.set(ride.id, 'EARLY');
    world.raise({ type: 'ride-offered', unit, ride });
  }
}

/** Lets the driver be notified of this request once more. */
function forgetNotice(world: World, journey: Journey, rideId: string): void {
  momentOf(world, journey).heard.delete(rideId);
  world.journeys.update(journey, { noticed: journey.noticed.filter((id) => id !== rideId) });
}

/**
 * Notes which offers were sent to the driver's app. It shows them, and announces new ones itself. A
 * phone that isn't in the vehicle doesn't count, since the driver sees nothing on it.
 */
export function markShown(
  world: World,
  unit: Unit,
  sessionId: string,
  rides: readonly Ride[],
): void {
  const journey = journeyOf(world, unit);
  if (!journey || !unit.workday || !isAtWheel(unit.workday, { sessionId })) return;
  const { heard } = momentOf(world, journey);
  for (const { id } of rides) heard.set(id, 'SHOWN');
}

const isShown = ({ heard }: JourneyMoment, { id }: Ride) => heard.get(id) === 'SHOWN';

/**
 * Leaves out requests that are no longer searching. Some drivers never end their workday, and each
 * time a journey is saved, all these ids are saved with it.
 */
const stillSearching = (world: World, rideIds: readonly string[]): string[] =>
  rideIds.filter((id) => world.rides.get(id)?.status === 'SEARCHING');

/**
 * Whether to notify the driver of this request now. True only once for each request, even after a
 * restart, unless `forgetNotice` allows another one.
 */
export function takeNotice(world: World, unit: Unit, ride: Ride): boolean {
  const journey = journeyOf(world, unit);
  if (!journey || ride.status !== 'SEARCHING') return false;
  if (isShown(momentOf(world, journey), ride) && !isPromisedBy(world, ride, unit)) return false;
  if (journey.noticed.includes(ride.id) || journey.rejected.includes(ride.id)) return false;
  world.journeys.update(journey, { noticed: [...stillSearching(world, journey.noticed), ride.id] });
  return true;
}

export const offerOf = (world: World, journey: Journey, ride: Ride) =>
  momentOf(world, journey).offers.find(({ rideId }) => rideId === ride.id);

/** Whether the driver can see the request now. */
export function isOffered(world: World, unit: Unit, ride: Ride): boolean {
  const journey = journeyOf(world, unit);
  return journey !== undefined && offerOf(world, journey, ride) !== undefined;
}

/** Accepts the ride if it still fits, even if its offer has expired. */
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
