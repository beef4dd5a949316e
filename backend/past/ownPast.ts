import { DAY_MS } from '@/domain/venezuelaTime';

import { townsOf } from '../demo/demoRuns';
import { Refusal } from '../refusal';
import { Journal } from '../store/journal';
import type { Change } from '../store/store';
import { World } from '../world';

/** What ended later lies in memory: a month, which the apps ask for all the time. */
export const AWAKE_MS = 32 * DAY_MS;

const UNREADABLE = 'No pudimos leer tu historial. Inténtalo nuevamente en unos segundos.';

/**
 * The town for a passenger who looks back: with all their own rides, orders and money since a time, also
 * what rests. It is for reading, and its balances say nothing.
 */
export async function townSince(world: World, accountId: string, since = 0): Promise<World> {
  if (!world.archive.isThere || since >= world.clock.now() - AWAKE_MS) return world;
  const past = await world.archive.of(accountId).catch((error: Error) => {
    console.error(`The past can’t be read: ${error.message}`);
    throw new Refusal(503, UNREADABLE);
  });
  return past.length > 0 ? withPast(world, accountId, past) : world;
}

/** The same for one of their rides; those of the last weeks, and trials, are followed all the time. */
export async function townOfRide(world: World, accountId: string, rideId: string): Promise<World> {
  const awake = [world.pastDemoRides, ...townsOf(world, accountId).map(({ rides }) => rides)];
  return awake.some((rides) => rides.get(rideId)) ? world : townSince(world, accountId);
}

/** Each goes with the past that it was made of. */
const towns = new WeakMap<readonly Change[], World>();

function withPast(world: World, accountId: string, past: readonly Change[]): World {
  const town = towns.get(past) ?? townOfPast(world, past);
  towns.set(past, town);
  // What lies in memory is the same record here: only what is new or has changed is found anew.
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
