import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';

import { signInAs } from '@/testing/signInAs';

import { chanceFrom } from './chance';
import { checkDriver, checkPassenger, checkRides, checkTown } from './checks';
import { driverTurn, newDriver } from './driver';
import { passengerTurn } from './passenger';
import { newPassenger } from './passengerMemory';
import { createBadConnection, unlessRefused } from './phone';
import { askForFare, bringLateTransfer, openTown, settle } from './town';

/**
 * Plays whole days in the town through the app's own calls, with connections that fail, phones that
 * switch off and a service that is killed. `WEEK_HOURS=168 npm run unit -- testing/week` plays a
 * week, a different one each time. A failure names its seed, and `WEEK_SEED` plays it again.
 */
const hours = Number(process.env.WEEK_HOURS ?? 1);
const seed = Number(process.env.WEEK_SEED ?? (process.env.WEEK_HOURS ? Date.now() % 1_000_000 : 1));
const isLong = hours > 12;
const [DRIVERS, PASSENGERS] = isLong ? [20, 200] : [4, 16];
/** The percentage of passengers without a ride who use the app in each minute. */
const LEAVING = isLong ? 0.6 : 6;
const TROUBLE_PERCENT = 4;
const MINUTE_MS = 60_000;
/** How much memory a day's rides, orders and messages may take, in megabytes. */
const MB_A_DAY = 12;

// A busy machine takes longer.
jest.setTimeout((2 + 2 * hours) * MINUTE_MS * (isLong ? 10 : 1));

const ends: (() => unknown)[] = [];
afterEach(async () => {
  for (const end of ends.splice(0)) await end();
});

test(`${hours} hours of the town, seed ${seed}`, async () => {
  const chance = chanceFrom(seed);
  const town = await openTown();
  const connection = createBadConnection(chance, town.now);
  ends.push(connection.mend, town.close);
  const drivers = Array.from({ length: DRIVERS }, (_, index) => newDriver(`chofer${index}`, index));
  const passengers = Array.from({ length: PASSENGERS }, (_, i) => newPassenger(`pasajero${i}`));
  for (const { phone } of [...drivers, ...passengers]) {
    settle(town, phone.owner, phone.owner.startsWith('chofer'));
    await connection.use(phone, () => signInAs(`${phone.owner}@example.com`));
  }
  const isNight = () => town.hour() >= 22 || town.hour() < 5;

  async function minute(isClosing = isNight()) {
    await town.pass(MINUTE_MS);
    if (chance.percent(5)) bringLateTransfer(town, chance);
    for (const [index, me] of drivers.entries()) {
      // A whole day has two shifts.
      const isOff = isLong && town.hour() < 14 !== (index % 2 === 0);
      const turn = () => driverTurn(me, chance, isClosing || isOff);
      await connection.use(me.phone, () => unlessRefused(turn));
    }
    for (const me of passengers) {
      const isOnTheWay = town.service.world.liveRidesOfPassenger(me.id).length > 0;
      if (!chance.percent(isOnTheWay ? 40 : isClosing ? 0 : LEAVING)) continue;
      if (chance.percent(5)) askForFare(town, chance.of(drivers).unitId, me.id);
      await connection.use(me.phone, () =>
        unlessRefused(() => passengerTurn(me, chance, isClosing)),
      );
      checkRides(town.service.world, me);
    }
  }

  const heaps: number[] = [];
  async function report() {
    if (!isLong) return;
    collectGarbage();
    const heap = Math.round(process.memoryUsage().heapUsed / 2 ** 20);
    heaps.push(heap);
    console.info(new Date(town.now()).toISOString(), `${heap} MB`, await town.kept());
  }

  connection.setTrouble(TROUBLE_PERCENT);
  for (let passed = 0; passed < hours * 60; passed += 1) {
    if (passed % (24 * 60) === 0) await report();
    if (isNight() && !town.service.world.units.all().some(({ workday }) => workday)) {
      await town.pass(MINUTE_MS);
      continue;
    }
    const dies = chance.percent(1);
    // In half of the cases, the store already fails for a minute before the service ends.
    if (dies && chance.percent(50)) town.die();
    await minute();
    if (dies) await town.restart();
  }
  // Everybody goes home, and the bank finishes its work.
  connection.setTrouble(0);
  for (let left = 0; left < 60; left += 1) await minute(true);
  await town.restart();
  await town.pass(60 * MINUTE_MS);
  await report();
  if (isLong) console.info(connection.outcomes());

  const { world } = town.service;
  for (const me of passengers) await connection.use(me.phone, () => checkPassenger(world, me));
  for (const me of drivers) await connection.use(me.phone, () => checkDriver(world, me));
  checkTown(world);
  expect(connection.faults).toEqual([]);
  expect(town.complaints).toEqual([]);
  const [, afterOneDay = 0] = heaps;
  expect((heaps.at(-1) ?? 0) - afterOneDay).toBeLessThan(MB_A_DAY * Math.max(1, hours / 24));
});

setFlagsFromString('--expose-gc');
const collectGarbage = runInNewContext('gc') as () => void;
