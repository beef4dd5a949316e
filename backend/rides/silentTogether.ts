import { GAP_MS } from '../accounts/presence';
import type { World } from '../world';
import type { Ride } from './ride';

/**
 * Whether both the passenger and the driver were out of contact during the ride, as in a power cut.
 * Nobody knows then whether they met. After a restart of the service, this is assumed of all rides
 * that had begun long before.
 */
export function wereSilentTogether({ presence, units, vehicles }: World, ride: Ride): boolean {
  const unit = units.get(ride.unitId);
  if (!unit || vehicles.has(unit.id)) return false;
  const phones = [ride.passengerId, unit.workday?.sessionId ?? unit.driverId];
  return phones.every((id) => presence.reachedSince(id) - ride.createdAt > GAP_MS);
}
