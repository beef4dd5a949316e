import type { KeltoJourney } from '@/domain/journeys';

import type { Ride } from '../rides/ride';
import type { World } from '../world';
import type { Journey } from './journey';

/**
 * How many seats a ride reserves. A private ride reserves the whole unit, but needs at least a seat
 * for each person.
 */
export const seatsToReserve = (
  ride: Pick<Ride, 'exclusive' | 'partySize'>,
  { seatCapacity }: Journey,
) => (ride.exclusive ? Math.max(seatCapacity, ride.partySize) : ride.partySize);

const seatsWith = (rides: readonly Ride[], status: Ride['status'], journey: Journey) =>
  rides.reduce(
    (sum, ride) => sum + (ride.status === status ? seatsToReserve(ride, journey) : 0),
    0,
  );

export function seatsOf(world: World, journey: Journey) {
  const rides = world.acceptedRides(journey.unitId);
  const occupiedSeats = seatsWith(rides, 'PICKED_UP', journey);
  const reservedSeats = seatsWith(rides, 'MATCHED', journey);
  const { seatCapacity, manualFull } = journey;
  const rawSeatsAvailable = Math.max(0, seatCapacity - occupiedSeats - reservedSeats);
  const capacityState: KeltoJourney['capacityState'] = manualFull
    ? 'MANUAL_FULL'
    : rawSeatsAvailable === 0
      ? 'FULL'
      : 'OPEN';
  return {
    seatCapacity,
    occupiedSeats,
    reservedSeats,
    rawSeatsAvailable,
    seatsAvailable: manualFull ? 0 : rawSeatsAvailable,
    physicalSeatsFree: Math.max(0, seatCapacity - occupiedSeats),
    manualFull,
    capacityState,
  };
}

/**
 * Whether there are enough seats for a ride. A private one needs a unit without other passengers.
 */
export function hasRoom(
  world: World,
  journey: Journey,
  ride: Pick<Ride, 'exclusive' | 'partySize'>,
): boolean {
  const { seatsAvailable, occupiedSeats, reservedSeats } = seatsOf(world, journey);
  if (ride.exclusive && occupiedSeats + reservedSeats > 0) return false;
  return seatsToReserve(ride, journey) <= seatsAvailable;
}
