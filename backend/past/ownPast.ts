import { DAY_MS } from '@/domain/venezuelaTime';

import { townsOf } from '../demo/demoRuns';
import { Refusal } from '../refusal';
import { Journal } from '../store/journal';
import type { Change } from '../store/store';
import { World } from '../world';

/** What ended within the last month stays in memory, since the apps ask for it all the time. */
export const AWAKE_MS = 32 * DAY_MS;

const UNREADABLE = 'No pudimos leer tu historial. Inténtalo nuevamente en unos segundos.';

/**
 * The town for pages that look back to `since`. If that is more than a month, it also has the
 * passenger's rides, orders and payments that are only in the database. Only read from it, and
 * don't use its balances: they are wrong.
 */
export async function townSince(world: World, accountId: string, since = 0): Promise<World> {
  if (!world.archive.isThere || since >= world.clock.now() - AWAKE_MS) return world;
  const past = await world.archive.of(accountId).catch((error: Error) => {
    console.error(`The history can’t be read: ${error.message}`);
    throw new Refusal(503, UNREADABLE);
  });
  return past.length > 0 ? withPast(world, accountId, past) : world;
}

/**
 * The town that contains a passenger's ride. Their history is read only if the ride isn't in
 * memory.
 */
export async function townOfRide(world: World, accountId: string, rideId: string): Promise<World> {
  const awake = [world.pastDemoRides, ...townsOf(world, accountId).map(({ rides }) => rides)];
  return awake.some((rides) => rides.get(rideId)) ? world : townSince(world, accountId);
}

/** The towns created so far, each by the history that it was created from. */
const towns = new WeakMap<readonly Change[], World>();

function withPast(world: World, accountId: string, past: readonly Change[]): World {
  const town = towns.get(past) ?? townOfPast(world, past);
  towns.set(past, town);
  // Add the passenger's records from memory, since this town may be older than some of them.
  for (const ride of world.ridesOfPassenger(accountId)) town.rides.place(ride);
  for (const order of world.ordersOf(accountId)) town.orders.place(order);
  for (const entry of world.ledger.entriesOf(`wallet/${accountId}`)) town.ledger.include(entry);
  return town;
}

function townOfPast(world: World, past: readonly Change[]): World {
  const own = new World(world.clock, Journal.of(past), world.life, world.exchangeRate);
  const { rides, ridesOfPassenger, orders, ordersOf, ordersOfRide, ledger } = own;
  const mine = { rides, ridesOfPassenger, orders, ordersOf, ordersOfRide, ledger };
  return Object.assign(own, world, mine);
}
