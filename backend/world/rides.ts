import { distanceMeters } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';

import { newId } from '../ids';
import { notNow } from '../refusal';
import type { Unit } from './units';
import type { World } from './world';

export type RideStatus =
  | 'SEARCHING'
  | 'MATCHED'
  | 'PICKED_UP'
  | 'COMPLETED'
  | 'CANCELLED'
  | 'EXPIRED'
  | 'NO_SHOW';

/** Finer than the status while a ride lives; the same word once it has ended. */
export type RidePhase =
  | RideStatus
  | 'DRIVER_NEAR'
  | 'DRIVER_ARRIVED'
  | 'IN_PROGRESS'
  | 'NEAR_DESTINATION';

export type PaymentMethod = 'KELTO_BALANCE' | 'PAGO_MOVIL' | 'CASH' | 'USD_CASH';
export type PaymentStatus = 'HELD' | 'PENDING' | 'DUE' | 'PAID' | 'REFUNDED' | 'CANCELLED';

export interface LabelledPoint extends Point {
  label: string;
}

/** What a passenger asked for. It never changes. */
export interface RideWishes {
  origin: LabelledPoint;
  /** Without a point when the passenger gets off wherever it suits on the way. */
  destination: { label: string } & Partial<Point>;
  /** Where passenger and vehicle meet: on the trayecto, or at the origin when they are fetched. */
  meetingPoint: LabelledPoint;
  /** Where the vehicle leaves the passenger on the trayecto. */
  corridorDropoff: Point | null;
  routeId: string;
  direction: 'IDA' | 'VUELTA';
  partySize: number;
  exclusive: boolean;
  comfort: 'ANY' | 'AIR' | 'NO_AIR';
  pickupMode: 'WALK_TO_PICKUP' | 'AUTO_DETOUR';
  arrivalMode: 'CORRIDOR' | 'DIRECT_DESTINATION';
  fareUsdCents: number;
  extraUsdCents: number;
  paymentMethod: PaymentMethod;
  exchangeRate: number;
}

/** One record for both sides: passenger and driver read projections of it. */
export interface Ride extends RideWishes {
  id: string;
  passengerId: string;
  status: RideStatus;
  phase: RidePhase;
  unitId: string | null;
  createdAt: number;
  /** End of the search. */
  expiresAt: number;
  arrivedAt: number | null;
  boardedAt: number | null;
  endedAt: number | null;
  paymentStatus: PaymentStatus;
  paidAt: number | null;
  /** Where the passenger's phone was last, for the driver who comes to fetch them. */
  passengerFix: (Point & { at: number }) | null;
}

const SEARCH_MS = 150_000;
export const PICKUP_WAIT_MS = 120_000;
const NEAR_PICKUP_METERS = 300;
const NEAR_DROPOFF_METERS = 500;

const FIRST_PAYMENT_STATUS: Record<PaymentMethod, PaymentStatus> = {
  KELTO_BALANCE: 'HELD',
  PAGO_MOVIL: 'PENDING',
  CASH: 'DUE',
  USD_CASH: 'DUE',
};

export const isLive = ({ status, expiresAt }: Ride, now: number) =>
  status === 'MATCHED' || status === 'PICKED_UP' || (status === 'SEARCHING' && expiresAt > now);

export const liveRideOf = (world: World, passengerId: string): Ride | undefined =>
  [...world.rides.values()].find(
    (ride) => ride.passengerId === passengerId && isLive(ride, world.clock.now()),
  );

/** Rides that keep a unit at work: their passengers sit in it or wait for it. */
export const ridesAboard = (world: World, unit: Unit): Ride[] =>
  [...world.rides.values()].filter(
    ({ unitId, status }) => unitId === unit.id && (status === 'MATCHED' || status === 'PICKED_UP'),
  );

export function createRide(world: World, passengerId: string, wishes: RideWishes): Ride {
  if (liveRideOf(world, passengerId)) throw notNow('Ya tienes un viaje en curso.');
  const now = world.clock.now();
  const ride: Ride = {
    ...wishes,
    id: newId('viaje'),
    passengerId,
    status: 'SEARCHING',
    phase: 'SEARCHING',
    unitId: null,
    createdAt: now,
    expiresAt: now + SEARCH_MS,
    arrivedAt: null,
    boardedAt: null,
    endedAt: null,
    paymentStatus: FIRST_PAYMENT_STATUS[wishes.paymentMethod],
    paidAt: null,
    passengerFix: null,
  };
  world.rides.set(ride.id, ride);
  world.raise({ type: 'ride-changed', ride });
  return ride;
}

export function matchRide(world: World, ride: Ride, unit: Unit): void {
  if (ride.unitId === unit.id && ride.status !== 'SEARCHING') return;
  if (ride.status !== 'SEARCHING' || !isLive(ride, world.clock.now())) {
    throw notNow('La solicitud ya no está disponible.');
  }
  ride.unitId = unit.id;
  ride.status = ride.phase = 'MATCHED';
  world.raise({ type: 'ride-matched', ride, unit });
}

export function arriveAtPickup(world: World, ride: Ride): void {
  if (ride.arrivedAt) return;
  mustBe(ride, 'MATCHED');
  ride.arrivedAt = world.clock.now();
  ride.phase = 'DRIVER_ARRIVED';
  world.raise({ type: 'vehicle-arrived', ride });
  world.raise({ type: 'ride-changed', ride });
}

export function boardPassenger(world: World, ride: Ride): void {
  if (ride.boardedAt) return;
  mustBe(ride, 'MATCHED');
  ride.boardedAt = world.clock.now();
  ride.status = 'PICKED_UP';
  ride.phase = 'IN_PROGRESS';
  world.raise({ type: 'ride-changed', ride });
}

export function completeRide(world: World, ride: Ride): void {
  if (ride.status === 'COMPLETED') return;
  mustBe(ride, 'PICKED_UP');
  end(world, ride, 'COMPLETED');
  world.raise({ type: 'ride-completed', ride });
}

export function cancelRide(world: World, ride: Ride, reason: string): void {
  if (ride.status === 'CANCELLED') return;
  if (ride.status !== 'SEARCHING' && ride.status !== 'MATCHED') {
    throw notNow('Este viaje ya no se puede cancelar.');
  }
  end(world, ride, 'CANCELLED');
  world.raise({ type: 'ride-cancelled', ride, reason });
}

function end(world: World, ride: Ride, status: 'COMPLETED' | 'CANCELLED'): void {
  ride.status = ride.phase = status;
  ride.endedAt = world.clock.now();
  world.raise({ type: 'ride-changed', ride });
}

function mustBe(ride: Ride, status: RideStatus): void {
  if (ride.status !== status) throw notNow('El viaje cambió. Actualiza la pantalla.');
}

/** A vehicle that moves brings its rides closer to their meeting points and drop-offs. */
export function followVehicle(world: World, unit: Unit, place: Point): void {
  for (const ride of ridesAboard(world, unit)) {
    const dropoff = ride.corridorDropoff;
    if (ride.phase === 'MATCHED') {
      if (distanceMeters(ride.meetingPoint, place) > NEAR_PICKUP_METERS) continue;
      ride.phase = 'DRIVER_NEAR';
      world.raise({ type: 'vehicle-near', ride });
      world.raise({ type: 'ride-changed', ride });
    } else if (ride.phase === 'IN_PROGRESS' && dropoff) {
      if (distanceMeters(dropoff, place) > NEAR_DROPOFF_METERS) continue;
      ride.phase = 'NEAR_DESTINATION';
      world.raise({ type: 'ride-changed', ride });
    }
  }
}
