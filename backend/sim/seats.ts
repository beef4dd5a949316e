import type { Ride } from '../rides/ride';
import type { World } from '../world';
import type { Vehicle } from './vehicle';

/** The seats of simulated vehicles. */

export function hasRoomFor(world: World, vehicle: Vehicle, ride: Ride): boolean {
  const { unit } = vehicle;
  if (ride.excludedUnitId === unit.id) return false;
  if (ride.comfort !== 'ANY' && (ride.comfort === 'AIR') !== unit.hasAirConditioning) return false;
  return seatsFor(ride, vehicle) <= freeSeats(world, vehicle);
}

export const seatsFor = ({ exclusive, partySize }: Ride, { unit }: Vehicle): number =>
  exclusive ? unit.capacity : partySize;

export const freeSeats = (world: World, vehicle: Vehicle): number =>
  Math.max(0, seatsLeft(world, vehicle) - vehicle.seatsTaken);

/** The seats that no ride needs. */
export function seatsLeft(world: World, { unit }: Vehicle): number {
  const rides = world.acceptedRides(unit.id);
  if (rides.some(({ exclusive }) => exclusive)) return 0;
  return unit.capacity - rides.reduce((sum, { partySize }) => sum + partySize, 0);
}
