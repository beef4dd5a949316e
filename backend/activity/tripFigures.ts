import { ves } from '../ledger/money';
import { orderOfRide } from '../orders/orders';
import { directionOfRide, dropoffPoint, isFlexible, ownCents } from '../rides/ride';
import type { Ride } from '../rides/ride';
import { placeOnLine } from '../town/onLine';
import type { OnLine } from '../town/onLine';
import type { World } from '../world';

/**
 * The kilometres of finished trips, cached because people open their whole year again and again.
 */
const measured = new WeakMap<Ride, number>();

/** The kilometres along the trayecto, from where the passenger got on to where they got off. */
export function tripKm(ride: Ride): number {
  const km = measured.get(ride) ?? measureKm(ride);
  if (ride.endedAt !== null) measured.set(ride, km);
  return km;
}

function measureKm(ride: Ride): number {
  const way = directionOfRide(ride)?.line;
  // With a free or a changed drop-off, only the vehicle's last position shows where the passenger
  // got off.
  const isOpen = isFlexible(ride) || ride.stopChange?.status === 'ACCEPTED';
  const end = (isOpen && ride.lastFix) || dropoffPoint(ride) || way?.at(-1);
  if (!end) return 0;
  // If an update has removed the trayecto since, measure in a straight line.
  const line = way ?? [ride.meetingPoint, end];
  const along = (point: OnLine) => placeOnLine(line, point).alongMeters;
  return Math.round(Math.max(0, along(end) - along(ride.meetingPoint)) / 100) / 10;
}

export const tripMinutes = ({ boardedAt, endedAt }: Ride): number =>
  boardedAt && endedAt ? Math.round((endedAt - boardedAt) / 60_000) : 0;

/**
 * What the ride costs its passenger in bolívares. An unpaid transfer may be ordered again days
 * later, at another exchange rate. With a surcharge, the fare was paid during the ride, so the rate
 * of that day applies to both.
 */
export function ownVes(world: World, ride: Ride): number {
  const order = ride.stopChange?.surcharge ? undefined : orderOfRide(world, ride);
  return order?.amountVes ?? ves(ownCents(ride), ride.exchangeRate);
}
