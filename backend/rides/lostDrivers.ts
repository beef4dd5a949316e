import { SILENCE_MS, silenceOf } from '../units/lastSeen';
import type { World } from '../world';
import type { Ride } from './ride';
import { cancelRide, completeRide } from './rides';

const CHECK_MS = 15_000;
/** By then everybody has got off somewhere. */
const LONGEST_MS = 2 * 60 * 60_000;
const NOBODY_CAME = 'Perdimos el contacto con tu conductor. No se te cobró nada.';

/**
 * A driver whose phone broke can't end the ride of somebody aboard, and nobody can have two rides. What
 * wasn't paid stays due. Who was never fetched gets their money back.
 */
export function releaseFromLostDrivers(world: World): void {
  world.clock.every(CHECK_MS, () => {
    for (const unit of world.units.all()) {
      const rides = world.ridesAboard(unit.id);
      if (rides.length === 0) continue;
      const silence = silenceOf(world, unit);
      for (const ride of rides) {
        // A driver who was away before doesn't count as lost to a new ride.
        const lostFor = Math.min(silence, world.clock.now() - ride.createdAt);
        if (lostFor <= (saysGotOff(ride) ? SILENCE_MS : LONGEST_MS)) continue;
        if (ride.status === 'PICKED_UP') completeRide(world, ride);
        else cancelRide(world, ride, NOBODY_CAME);
      }
    }
  });
}

const saysGotOff = ({ dropoffReportedAt, confirmation }: Ride) =>
  dropoffReportedAt !== null || confirmation.arrival !== undefined;
