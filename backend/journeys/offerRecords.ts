import { arrivalMinutes } from '@/domain/arrival';
import { distanceMeters } from '@/domain/geometry';
import type { Place, Point } from '@/domain/geometry';
import type { JourneyBundle, JourneyCandidate, OfferPlace } from '@/domain/journeys';

import { iso } from '../clock';
import { promiseOf } from '../rides/aim';
import { detourTo } from '../rides/detour';
import type { Detour } from '../rides/detour';
import { publicPlaces } from '../rides/publicPlaces';
import type { Ride } from '../rides/ride';
import { isFlexible } from '../rides/ride';
import { paymentRecord } from '../rides/rideRecord';
import { wholeMinutes } from '../town/roads';
import { stopTimeOf } from '../tracking/pace';
import type { Unit } from '../units/unit';
import type { World } from '../world';
import { bundleOf } from './bundles';
import type { Journey } from './journey';
import { directionOf, needJourney } from './journeys';
import { metersAhead } from './obstacle';
import { offerOf } from './offers';
import { seatsOf, seatsToReserve } from './seats';

/** A ride as it is offered to a driver. */
export function candidateRecord(
  world: World,
  unit: Unit,
  journey: Journey,
  ride: Ride,
): JourneyCandidate {
  const direction = directionOf(journey);
  const { pickup, dropoff } = publicPlaces(ride);
  const toPickup = detourTo(world.life, direction.line, pickup);
  const toDropoff = detourTo(world.life, direction.line, dropoff);
  const pickupDetourMinutes = wholeMinutes(toPickup.seconds);
  const dropoffDetourMinutes = wholeMinutes(toDropoff.seconds);
  const pickupSeconds = stopTimeOf(world, unit, direction)(pickup, metersAhead(world, unit, ride));
  const offer = offerOf(world, journey, ride);
  const seats = seatsToReserve(ride, journey);
  const promise = promiseOf(world, ride, unit);
  return {
    requestId: ride.id,
    ...(promise && { reservationId: promise.id }),
    passengerName: world.accounts.get(ride.passengerId)?.name ?? 'Pasajero',
    partySize: seats,
    riderCount: ride.partySize,
    seatsToReserve: seats,
    exclusiveRide: ride.exclusive,
    directedRequest: ride.aimedUnitId === unit.id,
    flexibleDropoff: isFlexible(ride),
    pickupMode: ride.pickupMode,
    pickup: place(pickup, toPickup, distanceMeters(ride.origin, ride.meetingPoint)),
    dropoff: place(dropoff, toDropoff, walkAfter(ride, dropoff)),
    pickupEtaMinutes: arrivalMinutes(pickupSeconds),
    detourMinutes: pickupDetourMinutes + dropoffDetourMinutes,
    pickupDetourMinutes,
    dropoffDetourMinutes,
    // The passenger's search may end before the driver's time to answer does, or be extended.
    expiresAt: iso(Math.min(offer?.expiresAt ?? Infinity, ride.expiresAt)),
    ...paymentRecord(ride),
  };
}

const place = (at: Place, detour: Detour, walkMeters: number): OfferPlace => ({
  ...at,
  noDetour: detour.meters === 0,
  walkDistanceMeters: Math.round(walkMeters),
});

function walkAfter({ destination: { lat, lng } }: Ride, dropoff: Point): number {
  return lat === undefined || lng === undefined ? 0 : distanceMeters({ lat, lng }, dropoff);
}

export function bundleRecord(world: World, unit: Unit): JourneyBundle {
  const bundle = bundleOf(world, unit);
  if (!bundle) return { batchId: null, passengerCount: 0, candidates: [] };
  const journey = needJourney(world, unit);
  const candidates = bundle.rides.map((ride) => candidateRecord(world, unit, journey, ride));
  const sum = (field: 'seatsToReserve' | 'detourMinutes') =>
    candidates.reduce((total, candidate) => total + candidate[field], 0);
  const { seatsAvailable, occupiedSeats } = seatsOf(world, journey);
  const recommendedSeats = sum('seatsToReserve');
  const totalDetourMinutes = sum('detourMinutes');
  const delayMinutes = occupiedSeats > 0 ? totalDetourMinutes : 0;
  return {
    batchId: bundle.batchId,
    candidates,
    passengerCount: candidates.length,
    expiresAt: candidates.map(({ expiresAt }) => expiresAt).sort()[0] ?? iso(world.clock.now()),
    recommendedSeats,
    seatsAvailable,
    seatsAfterAccept: seatsAvailable - recommendedSeats,
    totalDetourMinutes,
    maxPickupEtaMinutes: Math.max(...candidates.map(({ pickupEtaMinutes }) => pickupEtaMinutes)),
    maxExistingDelayMinutes: delayMinutes,
    destinationName: directionOf(journey).toward,
    combinedPlan: true,
    onboardProtected: delayMinutes === 0,
  };
}
