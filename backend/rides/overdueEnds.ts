import { SILENCE_MS, silenceOf } from '../units/lastSeen';
import type { World } from '../world';
import type { Ride } from './ride';
import { cashDue } from './rideMoney';
import { completeRide, giveUpDriver } from './rides';

const CHECK_MS = 15_000;
/** So long a driver has for the drop-off of somebody who says that they got off. */
const ANSWER_MS = 15 * 60_000;
/** By then everybody has got off somewhere. */
const LONGEST_MS = 2 * 60 * 60_000;

/**
 * Only a driver can end the ride of somebody aboard, and nobody can have two rides: whoever has got off
 * isn't kept by a driver who forgets it, or whose phone broke. What wasn't paid stays due. Who waits in the
 * street for a driver of whom nothing is heard gets their money back, and looks for another.
 */
export function endOverdueRides(world: World): void {
  world.clock.every(CHECK_MS, () => {
    for (const unit of world.units.all()) {
      const rides = world.ridesAboard(unit.id);
      if (rides.length === 0) continue;
      const silence = silenceOf(world, unit);
      for (const ride of rides) {
        // A driver who was away before doesn't count as lost to a new ride.
        const lostFor = Math.min(silence, world.clock.now() - ride.createdAt);
        if (ride.status === 'MATCHED') {
          if (lostFor > SILENCE_MS) giveUpDriver(world, ride);
        } else if (isOverdue(world, ride, lostFor)) {
          completeRide(world, ride);
          const message = cashDue(ride) > 0 ? CLOSED_UNPAID : CLOSED;
          world.raise({ type: 'passenger-asks', ride, message });
        }
      }
    }
  });
}

function isOverdue({ clock }: World, ride: Ride, lostFor: number): boolean {
  const saidAt = ride.dropoffReportedAt ?? ride.confirmation.arrival?.at;
  if (saidAt === undefined) return lostFor > LONGEST_MS;
  return lostFor > SILENCE_MS || clock.now() - saidAt > ANSWER_MS;
}

const CLOSED = 'Tu pasajero ya bajó y cerramos su viaje.';
const CLOSED_UNPAID = `${CLOSED} Si te pagó, confírmalo en Pagos pendientes.`;
