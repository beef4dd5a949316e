import { GAP_MS } from '../accounts/presence';
import type { World } from '../world';
import type { Ride } from './ride';

/**
 * Whether both the passenger and the driver were out of contact during the ride, as in a power cut.
 * After a restart of the service, this is assumed of all rides that had begun long before.
 */
export const wereSilentTogether = ({ presence, vehicles }: World, ride: Ride): boolean =>
  ride.isMeetingUnknown ||
  (presence.since - ride.createdAt > GAP_MS && !vehicles.has(ride.unitId ?? ''));

/**
 * Notes that both are out of contact. This is noted while it lasts, because later nobody can tell
 * it from a phone that was put away at another time.
 */
export function noteSilence({ clock, presence, rides }: World, ride: Ride, lostFor: number): void {
  if (ride.isMeetingUnknown || lostFor <= GAP_MS) return;
  const heardAt = presence.heardAt(ride.passengerId) ?? presence.since;
  if (clock.now() - heardAt > GAP_MS) rides.update(ride, { isMeetingUnknown: true });
}
