import { notNow } from './refusal';
import type { World } from './world';

const HOUR_MS = 60 * 60_000;

/**
 * How often an account may do each of these within an hour: far more often than anybody needs, but
 * not often enough to slow down a town.
 */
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

/**
 * Counts the action, and refuses it if there were too many within the hour. The status is 409,
 * since after a 429 the whole app would send nothing for a while.
 */
export function refuseFlood(world: World, accountId: string, action: keyof typeof HOURLY): void {
  const key = `${action} ${accountId}`;
  if (world.counts.endOf(key, HOURLY[action]) > 0) {
    throw notNow('Ya hiciste esto muchas veces. Inténtalo nuevamente en una hora.');
  }
  world.counts.add(key, HOUR_MS);
}
