import type { KeltoJourney } from '@/domain/journeys';

import type { Ride } from '../rides/ride';
import type { World } from '../world';
import type { Journey } from './journey';

/** A private ride keeps the whole unit. */
export const seatsToReserve = (ride: Ride, { seatCapacity }: Journey) =>
  ride.exclusive ? seatCapacity : ride.partySize;

export function seatsOf(world: World, journey: Journey) {
  const seats = (status: Ride['status']) =>
    world
      .ridesAboard(journey.unitId)
      .filter((ride) => ride.status === status)
      .reduce((sum, ride) => sum + seatsToReserve(ride, journey), 0);
  const occupiedSeats = seats('PICKED_UP');
  const reservedSeats = seats('MATCHED');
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
