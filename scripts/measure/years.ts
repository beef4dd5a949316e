/**
 * `npx tsx scripts/measure/years.ts postgres://…`: measures the start, memory and waits of a town
 * with and without half a million older rides. The database must be empty, and is emptied again.
 */
import { once } from 'node:events';
import { setTimeout as sleep } from 'node:timers/promises';
import { Client } from 'pg';

import { Clock } from '@/backend/clock';
import { recharge } from '@/backend/orders/recharges';
import { startService } from '@/backend/service';
import { openStore } from '@/backend/store/postgres';
import type { Change } from '@/backend/store/store';
import { DAY_MS } from '@/domain/venezuelaTime';

import { ask, newConnection } from './homes';
import type { Home } from './homes';
import { openHomes, start, usageOf, waitAt } from './manyHomes';
import { playDay, SECRET, signedInHomes, VEHICLES } from './people';

const HOMES = 1000;
/** The days of the month on which people ride, 8,000 times each. */
const DAYS_AGO = [1, 10, 20];
/** How many copies of the month are added to the past, each 32 days earlier than the last. */
const TIMES_BEFORE = 21;
/**
 * The most records in one write, and the most rows in one insert of copies.
 */
const BATCH = 2000;
const LOOKING_BACK = ['/client/activity?days=365', '/client/trips?limit=60'];

/**
 * Each step ends its own service before the next begins, so the copied rows are added while none
 * runs on the database. The same homes are opened in both measurements, which makes their waits
 * comparable.
 */
async function main([, , url = '']: string[]) {
  const database = new Client(url);
  await database.connect();
  const { rows } = await database.query(`select to_regclass('records') as town`);
  // Must stay outside the `try`: the `finally` below drops the tables, and would delete the town
  // that was found here.
  if (rows[0].town) throw new Error('The database holds a town already.');
  try {
    const homes = await playMonth(url);
    console.info(await measure('a month of 24,000 rides', url, homes));
    await playYearsBefore(database);
    console.info(await letRest(url, database));
    console.info(await measure('the same with 504,000 older ones', url, homes));
  } finally {
    await database.query('drop table if exists records, owner');
    await database.end();
  }
}

async function playMonth(url: string): Promise<Home[]> {
  const clock = new Clock();
  const { store: people, homes, people: ids } = await signedInHomes(clock, HOMES);
  const store = await openStore({ url, folder: '' });
  const write = async (changes: readonly Change[]) => {
    for (let first = 0; first < changes.length; first += BATCH) {
      await store.write(changes.slice(first, first + BATCH));
    }
  };
  // The accounts must be in the database before the service starts on it, since the days played
  // below refer to their ids.
  await write(await people.load());
  const town = { port: 0, clock, jwtSecret: SECRET, sim: true, simVehicles: VEHICLES };
  const { world, stop } = await startService({ ...town, store: { ...store, write } });
  // Plays the oldest day first: 20, 10, then 1 day ago. Each time, everybody's recharge is
  // recalled at one day before the rides, so for 10 days ago the money arrives 11 days ago.
  for (const daysAgo of DAYS_AGO.toReversed()) {
    const evening = clock.now() - daysAgo * DAY_MS;
    world.recall(evening - DAY_MS, () => ids.forEach((id) => recharge(world, id, 1000)));
    playDay(world, ids, evening);
  }
  await stop();
  return homes;
}

/** Copies the month's rides and their money into the years before, with other ids. */
async function playYearsBefore(database: Client): Promise<void> {
  const { rows } = await database.query(
    `select kind, id, document from records where kind in ('ride', 'entry', 'order')`,
  );
  for (let first = 0; first < rows.length; first += BATCH) {
    // Works on the JSON text, so an id changes in the same way wherever it occurs, both as a row's
    // own id and as a reference inside another document. Every pass starts from the unchanged
    // text, so shifts don't add up. In pass 3, `viaje-ab` becomes `viaje-ab-3`, and each 13-digit
    // time in milliseconds moves back 96 days. The month reaches back about 21 days, so copies 32
    // days apart don't overlap.
    const text = JSON.stringify(rows.slice(first, first + BATCH));
    for (let time = 1; time <= TIMES_BEFORE; time += 1) {
      const earlier = text
        .replace(/\b(viaje|orden)-\w+/g, (id) => `${id}-${time}`)
        .replace(/\b1\d{12}\b/g, (at) => String(Number(at) - time * 32 * DAY_MS));
      await database.query(
        `insert into records (kind, id, version, document) select kind, id, 1, document
        from jsonb_to_recordset($1::jsonb) as earlier(kind text, id text, document jsonb)`,
        [earlier],
      );
    }
  }
}

/**
 * Starts a service that moves the old rides out of memory, as after the update of a town that has
 * run for years.
 */
async function letRest(url: string, database: Client): Promise<string> {
  const begin = performance.now();
  const { service, rides, money } = await startOn(url);
  const started = performance.now();
  const { memory } = await usageOf(service);
  // Rides that have no `past_of` count as awake. The service runs in another process, so its
  // progress is read from the database.
  const awake = async () => {
    const { rows } = await database.query(
      `select count(*)::int as rides from records where kind = 'ride' and past_of is null`,
    );
    return Number(rows[0].rides);
  };
  // Ends when two counts, five seconds apart, are equal and below the number at the start. The
  // second condition keeps it waiting while no ride has moved yet: with 500 rides, the counts 500,
  // 500, 300, 300 end it only at the last one. The reported time therefore includes the final
  // pause without change.
  for (let last = 0, now = rides; now !== last || now === rides;) {
    await sleep(5000);
    [last, now] = [now, await awake()];
  }
  const rested = performance.now();
  const after = await usageOf(service);
  await end(service);
  // A second start loads what the first one left behind. This shows how many rides still come into
  // memory, and whether the balances survived the move.
  const again = await startOn(url);
  await end(again.service);
  const isSame = again.money === money ? 'to the cent' : 'WITH OTHER BALANCES';
  return (
    `first start with ${rides} rides: ${seconds(started - begin)}, ${megabytes(memory)}; ` +
    `${rides - again.rides} rest after ${seconds(rested - started)} ` +
    `(processor ${seconds(after.cpuMs)}), ${isSame}`
  );
}

async function measure(title: string, url: string, homes: Home[]): Promise<string> {
  // The time covers launching the process as well as loading the town, up to its message.
  const begin = performance.now();
  const { service, apiUrl, rides } = await startOn(url);
  const startMs = performance.now() - begin;
  const { memory } = await usageOf(service);
  const { times } = await openHomes(service, apiUrl, homes);
  const connection = newConnection();
  const back: number[] = [];
  // Asks one request after another, 400 in all, so these waits don't include queueing behind each
  // other.
  for (const { token } of homes.slice(0, 200)) {
    for (const path of LOOKING_BACK) back.push(await ask(connection, apiUrl + path, token));
  }
  await end(service);
  const all = [...times.values()].flat();
  return (
    `${title}: ${rides} rides in memory; start ${seconds(startMs)}, ${megabytes(memory)}; ` +
    `${homes.length} open homes p50 ${waitAt(0.5, all)} ms, p99 ${waitAt(0.99, all)} ms; ` +
    `a look at the year p50 ${waitAt(0.5, back)} ms, p99 ${waitAt(0.99, back)} ms`
  );
}

async function startOn(url: string) {
  const service = start('yearsService.ts', url);
  const [town] = (await once(service, 'message')) as [
    { apiUrl: string; rides: number; money: string },
  ];
  return { service, ...town };
}

async function end(service: ReturnType<typeof start>): Promise<void> {
  // The listener is added in the same turn as the disconnect, so the exit can't be missed. Waiting
  // for it keeps two services from running on one database.
  service.disconnect();
  await once(service, 'exit');
}

const seconds = (ms: number) => `${(ms / 1000).toFixed(1)} s`;
const megabytes = (bytes: number) => `${Math.round(bytes / 1e6)} MB`;

// Exits explicitly, so that a connection left open can't keep the process alive.
main(process.argv).then(
  () => process.exit(),
  (error: unknown) => {
    console.error(error);
    process.exit(1);
  },
);
