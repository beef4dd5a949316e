import { nearestOnLine, pointAlong } from '@/domain/geometry';

import { directionOf, journeyOf } from '../journeys/journeys';
import { placeAt } from '../maps/places';
import { notNow } from '../refusal';
import { awaitPassenger, followVehicle } from '../rides/approach';
import { plainRide } from '../rides/plainRide';
import { directionOfRide } from '../rides/ride';
import type { Ride, RideWishes } from '../rides/ride';
import {
  arriveAtPickup,
  boardPassenger,
  cancelRide,
  completeRide,
  matchRide,
} from '../rides/rides';
import { askEverybodyAboard } from '../rides/routeReview';
import { directionsOf, TRAYECTOS } from '../town/trayectos';
import type { Unit } from '../units/unit';
import { recordFix } from '../units/units';
import type { World } from '../world';

type RideStep = 'MATCH' | 'ARRIVE' | 'BOARD' | 'COMPLETE' | 'CANCEL' | 'MISSED' | 'DETOUR';

interface Wanted {
  paymentMethod?: RideWishes['paymentMethod'];
  routeId?: string;
  seats?: number;
}

/**
 * The wishes of a ride along the middle of a trayecto: the one in `routeId` or, without it, that of
 * a driver at work.
 */
export function rideForTest(world: World, { paymentMethod, routeId, seats = 1 }: Wanted) {
  const unit = world.units.all().find(({ workday }) => workday);
  const journey = unit && journeyOf(world, unit);
  const id = routeId ?? unit?.routeId ?? TRAYECTOS[0]?.id;
  const isOnRoute = journey && directionOf(journey).trayecto.id === id;
  const direction = isOnRoute ? directionOf(journey) : directionsOf(id)[0];
  if (!direction) throw notNow('No encontramos ese trayecto.');
  const { line, lengthMeters } = direction;
  const at = (share: number) => placeAt(pointAlong(line, share * lengthMeters));
  return plainRide(direction, at(1 / 3), at(3 / 4), {
    partySize: seats,
    exchangeRate: world.exchangeRate,
    ...(paymentMethod && { paymentMethod }),
  });
}

export function takeStep(world: World, ride: Ride, step: RideStep): void {
  if (step === 'MATCH') {
    const unit = unitFor(world, ride);
    matchRide(world, ride, unit, journeyOf(world, unit)?.id);
  }
  if (step === 'ARRIVE') {
    arriveAtPickup(world, ride);
    // The unit may be anywhere, but this step is about a vehicle that has really come.
    if (ride.isArrivalFalse) awaitPassenger(world, ride);
  }
  if (step === 'BOARD') boardPassenger(world, ride);
  if (step === 'COMPLETE') completeRide(world, ride);
  if (step === 'CANCEL') cancelRide(world, ride, 'Se canceló desde el escritorio.');
  const unit = world.units.get(ride.unitId);
  if (step === 'MISSED' && unit) drivePast(world, ride, unit);
  if (step === 'DETOUR' && unit) askEverybodyAboard(world, unit);
}

function unitFor(world: World, { routeId }: Ride): Unit {
  const unit = world.units.all().find((each) => each.workday && each.routeId === routeId);
  if (!unit) throw notNow('Ninguna unidad trabaja en ese trayecto.');
  return unit;
}

function drivePast(world: World, ride: Ride, unit: Unit): void {
  const line = directionOfRide(ride)?.line ?? [];
  const meeting = nearestOnLine(line, ride.meetingPoint).alongMeters;
  for (const meters of [meeting, meeting + 400]) {
    const place = pointAlong(line, meters);
    if (unit.workday) recordFix(world, unit, place);
    followVehicle(world, unit, place);
  }
}
