import type { World } from '../world';
import type { Ride } from './ride';

/** Who is meant, for a driver with several passengers. */
export const passengerName = (world: World, { passengerId }: Ride) =>
  world.accounts.get(passengerId)?.name ?? 'Tu pasajero';
