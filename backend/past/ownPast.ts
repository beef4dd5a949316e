import { DAY_MS } from '@/domain/venezuelaTime';

import { townsOf } from '../demo/demoRuns';
import { Refusal } from '../refusal';
import { Journal } from '../store/journal';
import type { Change } from '../store/store';
import { World } from '../world';

/** Whatever ended within the last month stays in memory, since the apps ask for it all the time. */
export const AWAKE_MS = 32 * DAY_MS;

const UNREADABLE = 'No pudimos leer tu historial. Inténtalo nuevamente en unos segundos.';

/**
 * The town for a passenger who looks back: it also has those of their rides, orders and payments that no longer
 * lie in memory. It is for reading only, and its balances are wrong.
 */
export async function townSince(world: World, accountId: string, since = 0): Promise<World> {
  if (!world.archive.isThere || since >= world.clock.now() - AWAKE_MS) return world;
  const past = await world.archive.of(accountId).catch((error: Error) => {
    console.error(`The history can’t be read: ${error.message}`);
    throw new Refusal(503, UNREADABLE);
  });
  return past.length > 0 ? withPast(world, accountId, past) : world;
}

/** The town in which a passenger's ride is found: the past is read only for a ride that isn't in memory. */
export async function townOfRide(world: World, accountId: string, rideId: string): Promise<World> {
  const awake = [world.pastDemoRides, ...townsOf(world, accountId).map(({ rides }) => rides)];
  return awake.some((rides) => rides.get(rideId)) ? world : townSince(world, accountId);
}

/** The towns that were made so far, each by the past from which it was made. */
const towns = new WeakMap<readonly Change[], World>();

function withPast(world: World, accountId: string, past: readonly Change[]): World {
  const town = towns.get(past) ?? townOfPast(world, past);
  towns.set(past, town);
  // The passenger's records in memory are placed in this town, too, which may be older than some of them.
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
