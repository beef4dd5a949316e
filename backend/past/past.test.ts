import { DAY_MS, dayStart } from '@/domain/venezuelaTime';

import { Clock } from '../clock';
import { openDemoRun } from '../demo/demoTown';
import { careerOf } from '../drivers/career';
import { sumOf } from '../ledger/money';
import { orderOfRide, payOrder, reviewOrder } from '../orders/orders';
import { recharge } from '../orders/recharges';
import { cancelRide, createRide, matchRide } from '../rides/rides';
import { sampleRide } from '../seeds/sampleRide';
import { startService } from '../service';
import type { Service } from '../service';
import { Journal } from '../store/journal';
import type { Change, Store } from '../store/store';
import { memoryStore } from '../testing/memoryStore';
import { signIn } from '../testing/people';
import { energyOf } from '../wallet/energy';
import { World } from '../world';
import { rest } from './rest';

const PASSENGER = 'cuenta-pasajera';
const DRIVER = 'cuenta-mixta';

const LATER_DAYS = 50.1;

const running: Service[] = [];
afterEach(async () => {
  await Promise.all(running.splice(0).map((service) => service.stop()));
});

/** Starts the service at noon, this many days from today. */
async function startLater(days: number, store: Store): Promise<Service> {
  const clock = new Clock();
  clock.set(dayStart(Date.now()) + (days + 0.5) * DAY_MS);
  const service = await startService({ port: 0, store, clock, seedPassword: 'clave' });
  running.push(service);
  return service;
}

/**
 * The store of a town with a month of rides, its records, and all that is written to it from then
 * on.
 */
async function oldTown(play: (world: World) => void = () => {}) {
  const { store } = memoryStore();
  const first = await startLater(0, store);
  const { world } = first;
  // Enough energy to last until `LATER_DAYS`.
  world.recall(world.clock.now() - DAY_MS, () => recharge(world, PASSENGER, 40_000));
  play(world);
  await first.stop();
  running.length = 0;
  const writes: Change[][] = [];
  const before = await store.load();
  const write: Store['write'] = async (changes) => {
    writes.push(structuredClone([...changes]));
    await store.write(changes);
  };
  return { store: { ...store, write }, before, writes };
}

/** Pages that look further back if their address asks for it. */
const FURTHER_BACK = [
  ...[7, 30, 90, 365].map((days) => `activity?days=${days}`),
  'trips?activity=1&days=365',
  'trips?limit=100',
  ...['ALL', 'DEPOSIT', 'TRIP', 'REFUND', 'FARE'].map((type) => `transactions?type=${type}`),
  'transactions?limit=15&page=2&sort=AMOUNT_DESC',
  'transactions?limit=100&days=40',
].map((page) => `/client/${page}`);

/** Every call that reads something about a person, so that new ones are tested automatically. */
const pagesOf = ({ calls }: Service) => [
  ...calls.flatMap((call) => /^GET (\/(?:client|driver)\/[^:*]+)$/.exec(call)?.[1] ?? []),
  ...FURTHER_BACK,
];

const NEW_WITH_EACH_LOOK = { reportGeneratedAt: '', updatedAt: '', activeSessions: '' };

async function readPages(service: Service) {
  const [passenger, driver] = await Promise.all(
    ['pasajera', 'mixta'].map((who) => signIn(service, who)),
  );
  const pages: Record<string, unknown> = {};
  const read = async (name: string, person: typeof passenger, path: string) => {
    const { status, data } = (await person?.call('GET', path)) ?? {};
    pages[`${name} ${path}`] = { status, data: { ...data, ...NEW_WITH_EACH_LOOK } };
    return data;
  };
  for (const path of pagesOf(service)) {
    await read('passenger', passenger, path);
    await read('driver', driver, path);
  }
  const { history } = await read('passenger', passenger, '/client/activity?days=365');
  for (const { requestId } of history) {
    if (!requestId) continue;
    await read('passenger', passenger, `/client/ride-requests/${requestId}`);
    await read('passenger', passenger, `/client/ride-requests/${requestId}/payment`);
  }
  return JSON.parse(JSON.stringify(pages).replaceAll(service.url, ''));
}

test('every page shows the same before, during and after the move to the history, and after a restart', async () => {
  const { store } = await oldTown();
  let letWrite = () => {};
  const mayWrite = new Promise<void>((resolve) => (letWrite = resolve));
  const write: Store['write'] = async (changes) => {
    if (changes.some(({ pastOf }) => pastOf)) await mayWrite;
    await store.write(changes);
  };
  const service = await startLater(LATER_DAYS, { ...store, write });
  const { world } = service;
  const before = await readPages(service);
  const [balances, rides] = [world.ledger.balances().sort(), world.rides.size];

  const resting = rest(world);
  expect(world.rides.size).toBeLessThan(rides);
  expect(await readPages(service)).toEqual(before);
  letWrite();
  await resting;
  expect(world.rides.size).toBeLessThan(rides / 2);
  expect(world.ledger.balances().sort()).toEqual(balances);
  expect(await readPages(service)).toEqual(before);

  const restarted = await startLater(LATER_DAYS, store);
  expect(restarted.world.rides.size).toBe(world.rides.size);
  expect(restarted.world.ledger.balances().sort()).toEqual(balances);
  expect(await readPages(restarted)).toEqual(before);
}, 60_000);

test('the move to the history can be interrupted after any of its writes', async () => {
  const { store, before, writes } = await oldTown();
  const { world } = await startLater(LATER_DAYS, store);
  const sums = ({ ledger, accounts, ...town }: World) => ({
    balances: ledger.balances().sort(),
    career: careerOf({ ledger, accounts, ...town } as World, DRIVER),
  });
  const expected = sums(world);
  const energy = energyOf(world, world.accounts.get(PASSENGER)!);
  writes.length = 0;
  await rest(world);
  expect(writes.length).toBeGreaterThan(2);

  for (let done = 0; done <= writes.length; done += 1) {
    const { store: cut } = memoryStore();
    for (const changes of [before, ...writes.slice(0, done)]) await cut.write(changes);
    const { clock, life, exchangeRate } = world;
    const town = new World(clock, await Journal.open(cut), life, exchangeRate);
    expect(sums(town)).toEqual(expected);
    expect(energyOf(town, town.accounts.get(PASSENGER)!)).toBe(energy);
  }
}, 60_000);

test('a ride that may still be paid stays in memory, and even a very late transfer goes to the balance', async () => {
  const ids: string[] = [];
  const { store } = await oldTown((world) => {
    const unit = world.units.get('unidad-mixta')!;
    for (const isReviewed of [true, false]) {
      const ride = createRide(world, 'cuenta-nueva', sampleRide({ paymentMethod: 'PAGO_MOVIL' }));
      matchRide(world, ride, unit);
      if (isReviewed) reviewOrder(world, orderOfRide(world, ride)!);
      cancelRide(world, ride, 'Cambio de planes.');
      ids.push(ride.id);
    }
  });
  await rest((await startLater(LATER_DAYS, store)).world);
  const { world } = await startLater(LATER_DAYS, store);
  expect(ids.map((id) => world.rides.get(id)?.id)).toEqual([ids[0], undefined]);
  const unpaid = world.rides.all().filter(({ paymentStatus }) => paymentStatus === 'PENDING');
  expect(unpaid).toHaveLength(1);

  const orders = ids.flatMap((id) => world.ordersOfRide(id));
  for (const order of orders) payOrder(world, order);
  expect(world.ledger.balance('wallet/cuenta-nueva')).toBe(sumOf(orders));
  expect(orders).toHaveLength(2);
});

test('a ride of a trial run is found without reading the history', async () => {
  const { store } = memoryStore();
  const pastOf = jest.fn(async () => []);
  const service = await startLater(0, { ...store, pastOf });
  const wanted = { scope: 'INDIVIDUAL', direction: 'BOTH', minutes: 30 } as const;
  const { town } = openDemoRun(service.world, PASSENGER, wanted);
  const { id } = createRide(town, PASSENGER, sampleRide());
  const { call } = await signIn(service, 'pasajera');
  expect((await call('GET', `/client/ride-requests/${id}`)).data).toMatchObject({ id });
  expect(pastOf).not.toHaveBeenCalled();
});

test('resetting the town deletes everybody’s history', async () => {
  const { store } = await oldTown();
  const service = await startLater(LATER_DAYS, store);
  await rest(service.world);
  service.reset();
  await service.stop();
  running.length = 0;
  const { world } = await startLater(LATER_DAYS, store);
  expect(world.ledger.balance(`wallet/${PASSENGER}`)).toBe(2500);
  expect(await world.archive.of(PASSENGER)).toEqual([]);
  expect(world.formerCareers.all()).toEqual([]);
});
