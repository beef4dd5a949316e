import type { World } from '../world';
import type { Ride } from './ride';
import { endSearch } from './rides';

const FIRST_CHOICE_MS = 20_000;

/** The unit that alone is asked now. The automatic request turns to the others after a while. */
export function aimOf({ clock }: World, ride: Ride): string | null {
  const isOpen = ride.isAutomatic && clock.now() - ride.createdAt >= FIRST_CHOICE_MS;
  return isOpen ? null : ride.aimedUnitId;
}

/**
 * The one unit that was asked doesn't want to come, or can't any more: nobody waits for it in vain. Who
 * reserved and takes others too goes on searching.
 */
export function giveUpAim(world: World, ride: Ride): void {
  const reservation = world.reservationsOfRide(ride.id).find((each) => each.fallbackAllowed);
  if (!reservation) return endSearch(world, ride);
  world.rides.update(ride, { aimedUnitId: null });
  world.reservations.update(reservation, { fallbackOpenedAt: world.clock.now() });
  const message = 'Tu conductor no podrá llevarte. Buscamos otro.';
  return world.raise({ type: 'reservation-news', reservation, message });
}
