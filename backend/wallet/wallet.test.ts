import { raiseCharge } from '../fares/fareCharges';
import { orderFare, payOrder, refuseReport } from '../orders/orders';
import { cancelRide, createRide } from '../rides/rides';
import { sampleRide } from '../seeds/sampleRide';
import { startService } from '../service';
import type { Service } from '../service';
import { signIn } from '../testing/people';
import type { Person } from '../testing/people';

let service: Service;
let passenger: Person;
beforeAll(async () => {
  service = await startService({ port: 0, sim: true, simVehicles: 0, accessTokenSeconds: 86_400 });
  passenger = await signIn(service, 'pasajera');
});
beforeEach(() => service.reset());
afterAll(() => service.stop());

const call = (method: string, path: string, body?: object) =>
  passenger.call(method, `/client/${path}`, body);
const wallet = async () => (await call('GET', 'access-wallet')).data.wallet;
const order = (amount: object) => call('POST', 'recharge-orders', { purpose: 'WALLET', ...amount });

test('a recharge is credited only once, however often it is requested', async () => {
  const { balanceUsd } = await wallet();
  const { data: first } = await order({ amountUsd: 10 });
  expect(first).toMatchObject({ status: 'PENDING', amountVes: 365, walletUsd: 10 });
  expect((await order({ amountUsd: 10 })).data.id).toBe(first.id);
  expect((await order({ amountUsd: 5 })).status).toBe(409);
  expect((await order({ amountVes: 365 })).status).toBe(409);

  await service.clock.advance(21_000);
  expect((await call('GET', `recharge-orders/${first.id}`)).data.status).toBe('PAID');
  expect((await call('POST', `recharge-orders/${first.id}/report`, REPORT)).data.status).toBe(
    'PAID',
  );
  await service.clock.advance(60 * 60_000);
  expect((await wallet()).balanceUsd).toBe(balanceUsd + 10);
  const { data: notices } = await call('GET', 'notifications');
  const told = notices.filter(({ type }: { type: string }) => type === 'RECHARGE_PAID');
  expect(told).toHaveLength(1);
});
const REPORT = { reference: '12345678', bank: '0102' };

test('nobody can fill the service with recharges that they cancel again', async () => {
  const statuses = new Set<number>();
  for (let count = 0; count <= 30; count += 1) {
    const { status, data } = await order({ amountUsd: 10 });
    statuses.add(status);
    if (data) await call('DELETE', `recharge-orders/${data.id}`);
  }
  expect([...statuses]).toEqual([200, 409]);
});

test('bolívares are credited at the exchange rate, and a reported transfer is reviewed first', async () => {
  const { balanceUsd } = await wallet();
  const { data: first } = await order({ amountVes: 100 });
  expect(first).toMatchObject({ amountVes: 100, walletUsd: 2.74 });
  const { data } = await call('POST', `recharge-orders/${first.id}/report`, REPORT);
  expect(data.status).toBe('REVIEW');
  expect((await call('DELETE', `recharge-orders/${first.id}`)).status).toBe(409);
  await service.clock.advance(11_000);
  expect((await wallet()).balanceUsd).toBeCloseTo(balanceUsd + 2.74);
});

test('a reported recharge whose transfer isn’t found ends, and the passenger is notified', async () => {
  const { world } = service;
  const { balanceUsd } = await wallet();
  const { data: first } = await order({ amountUsd: 10 });
  Object.assign(world.life, { isOn: false });
  await call('POST', `recharge-orders/${first.id}/report`, REPORT);
  await service.clock.advance(60 * 60_000);
  refuseReport(world, world.orders.get(first.id)!);
  Object.assign(world.life, { isOn: true });
  expect((await call('GET', `recharge-orders/${first.id}`)).data.status).toBe('EXPIRED');
  expect((await wallet()).balanceUsd).toBe(balanceUsd);
  expect((await call('GET', 'notifications')).data[0].title).toBe('No encontramos tu pago');
  expect((await order({ amountUsd: 5 })).status).toBe(200);
});

test.each([{ amountUsd: 0.99 }, { amountUsd: 500.01 }, { amountVes: 36.49 }, {}])(
  'a recharge of %j is refused',
  async (amount) => {
    expect((await order(amount)).status).toBe(400);
  },
);

test.each([
  [36, 1],
  [18_000.7, 500],
])('at a rate with four decimals, Bs. %d are $%d and can be recharged', async (amountVes, usd) => {
  const other = await startService({ port: 0, exchangeRate: 36.0014 });
  const { call: ask } = await signIn(other, 'pasajera');
  const { data } = await ask('POST', '/client/recharge-orders', { purpose: 'WALLET', amountVes });
  await other.stop();
  expect(data).toMatchObject({ amountVes, walletUsd: usd });
});

test('a cancelled recharge stays cancelled, and nothing is credited', async () => {
  const { balanceUsd } = await wallet();
  const { data: first } = await order({ amountUsd: 10 });
  for (const _ of 'twice') {
    const { data } = await call('DELETE', `recharge-orders/${first.id}`);
    expect(data.status).toBe('CANCELLED');
  }
  await service.clock.advance(60_000);
  expect((await wallet()).balanceUsd).toBe(balanceUsd);
});

test('money that is held for a ride is shown separately, and the movements add up to the balance', async () => {
  const { world } = service;
  const before = await wallet();
  const paymentMethod = 'KELTO_BALANCE';
  const kept = createRide(world, 'cuenta-pasajera', sampleRide({ paymentMethod }));
  cancelRide(world, kept, 'Prueba.');
  createRide(world, 'cuenta-pasajera', sampleRide({ paymentMethod, exclusive: true }));
  const { items } = (await call('GET', 'transactions')).data;
  expect(items).toContainEqual(expect.objectContaining({ title: 'Viaje privado' }));
  expect(await wallet()).toMatchObject({
    balanceUsd: before.balanceUsd - 3,
    reservedRideUsd: 3,
    totalWithReservedUsd: before.totalWithReservedUsd,
    heldTripUsd: 0,
  });
  expect(await sumOfMovements()).toBeCloseTo((await wallet()).balanceUsd);
});

async function sumOfMovements(): Promise<number> {
  let sum = 0;
  for (let page = 1, pages = 1; page <= pages; page += 1) {
    const { data } = await call('GET', `transactions?limit=100&page=${page}&type=ALL`);
    ({ pages } = data.pagination);
    for (const { status, direction, amountUsd } of data.items) {
      const isConfirmed = ['PAID', 'CONFIRMED', 'REFUNDED', 'HELD'].includes(status);
      if (isConfirmed) sum += direction === 'CREDIT' ? amountUsd : -amountUsd;
    }
  }
  return sum;
}

test('a fare on board is charged only once, with Kelto’s fee on top', async () => {
  const { world } = service;
  const unit = world.units.get('unidad-mixta');
  if (!unit) throw new Error('The seeds lost a unit');
  const raise = (cents: number) =>
    raiseCharge(world, { accountId: 'cuenta-pasajera', unit, cents });
  const before = await wallet();
  const earned = world.ledger.balance('driver/cuenta-mixta');

  const { id } = raise(75);
  const { data } = await call('GET', 'fare-charges/pending');
  expect(data).toMatchObject({ charge: { id, totalUsdCents: 83 }, preview: { canConfirm: true } });
  for (const _ of 'twice') {
    const answer = await call('POST', `fare-charges/${id}/confirm`, {});
    expect(answer.data.charge.status).toBe('CONFIRMED');
  }
  expect((await wallet()).balanceUsd).toBeCloseTo(before.balanceUsd - 0.83);
  expect(world.ledger.balance('driver/cuenta-mixta') - earned).toBe(75);
  expect((await call('GET', 'fare-charges/pending')).data).toBe('');

  const odd = raise(85);
  const { charge: bill } = (await call('GET', 'fare-charges/pending')).data;
  expect(bill.baseAmountVes + bill.feeAmountVes).toBeCloseTo(bill.totalAmountVes, 5);
  await call('POST', `fare-charges/${odd.id}/reject`, {});

  const dear = raise(world.ledger.balance('wallet/cuenta-pasajera')); // nothing left for the fee
  expect(await call('POST', `fare-charges/${dear.id}/confirm`, {})).toMatchObject({
    status: 409,
    message: 'No tienes saldo suficiente.',
  });
  expect(world.ledger.balance('driver/cuenta-mixta') - earned).toBe(75);
  await service.clock.advance(61_000);
  expect((await call('POST', `fare-charges/${dear.id}/confirm`, {})).message).toContain('vencida');
});

test('the activity lists only the newest cancelled rides, but every trip and payment', async () => {
  const { world, clock } = service;
  const before = (await call('GET', 'activity?days=7')).data;
  const ended = (paymentMethod: 'KELTO_BALANCE' | 'PAGO_MOVIL', minutesAgo: number) => {
    const ride = createRide(world, 'cuenta-pasajera', sampleRide({ paymentMethod }));
    if (paymentMethod === 'PAGO_MOVIL') payOrder(world, orderFare(world, ride));
    world.rides.update(ride, { createdAt: clock.now() - minutesAgo * 60_000 });
    cancelRide(world, ride, '');
    return ride.id;
  };
  const paid = ended('PAGO_MOVIL', 300);
  const cancelled = Array.from({ length: 210 }, (_, index) => ended('KELTO_BALANCE', index));

  const { history, summary } = (await call('GET', 'activity?days=7')).data;
  const rows = (ids: string[]) =>
    history.filter(({ requestId }: { requestId?: string }) => requestId && ids.includes(requestId));
  // Each has a row for the ride, and one for the money that came back.
  expect(rows(cancelled.slice(0, 200))).toHaveLength(400);
  expect(rows(cancelled.slice(200))).toEqual([]);
  expect(rows([paid])).toHaveLength(2);
  expect(summary.cancelledTrips).toBe(before.summary.cancelledTrips + 211);
});
