import type { World } from '../world';
import type { Ride } from './ride';

/** The passenger's name for messages to the driver, who may have several passengers. */
export const passengerName = (world: World, { passengerId }: Ride) =>
  world.accounts.get(passengerId)?.name ?? 'Tu pasajero';
