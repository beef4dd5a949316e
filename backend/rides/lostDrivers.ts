import { SILENCE_MS, silenceOf } from '../units/lastSeen';
import type { World } from '../world';
import type { Ride } from './ride';
import { completeRide } from './rides';

const CHECK_MS = 15_000;
/** By then everybody has got off somewhere. */
const LONGEST_MS = 2 * 60 * 60_000;

/**
 * A driver whose phone broke can't end the ride of somebody aboard, and nobody can have two rides. What
 * wasn't paid stays due.
 */
export function releaseFromLostDrivers(world: World): void {
  world.clock.every(CHECK_MS, () => {
    for (const unit of world.units.all()) {
      const aboard = world.ridesAboard(unit.id).filter(({ status }) => status === 'PICKED_UP');
      if (aboard.length === 0) continue;
      const silence = silenceOf(world, unit);
      for (const ride of aboard) {
        if (silence > (saysGotOff(ride) ? SILENCE_MS : LONGEST_MS)) completeRide(world, ride);
      }
    }
  });
}

const saysGotOff = ({ dropoffReportedAt, confirmation }: Ride) =>
  dropoffReportedAt !== null || confirmation.arrival !== undefined;
