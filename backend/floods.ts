import { notNow } from './refusal';
import type { World } from './world';

const HOUR_MS = 60 * 60_000;

/** What one account may do within an hour: far more than anybody needs, and too little to hold up a town. */
const HOURLY = {
  incident: 30,
  photo: 40,
  ticket: 20,
  message: 120,
  booking: 30,
  ride: 100,
  recharge: 30,
  profile: 30,
  workday: 60,
};

/** Refused with the status of "not possible now": after a 429 the whole app would send nothing for a while. */
export function refuseFlood(world: World, accountId: string, deed: keyof typeof HOURLY): void {
  const key = `${deed} ${accountId}`;
  if (world.counts.endOf(key, HOURLY[deed]) > 0) {
    throw notNow('Ya enviaste muchos en poco tiempo. Inténtalo nuevamente en una hora.');
  }
  world.counts.add(key, HOUR_MS);
}
