import { historyOf } from '../activity/history';
import { raiseCharge } from '../fares/fareCharges';
import { createOrder, endOrder, payOrder, renewFare } from '../orders/orders';
import { cancelRide, createRide, matchRide } from '../rides/rides';
import { sampleRide } from '../seeds/sampleRide';
import { startService } from '../service';
import { memoryStore } from '../testing/memoryStore';
import { signIn } from '../testing/people';
import { movementsOf } from '../wallet/movements';

const SETTINGS = { port: 0, seedPassword: 'siempre la misma', accessTokenSeconds: 86_400 };

test('past payments keep the exchange rate of their day, and current balances use today’s', async () => {
  const { store } = memoryStore();
  const readAt = async (exchangeRate: number) => {
    const service = await startService({ ...SETTINGS, store, exchangeRate });
    const { world } = service;
    if (!world.chargesOf('cuenta-sinfoto').length) {
      const unit = world.units.get('unidad-mixta')!;
      raiseCharge(world, { accountId: 'cuenta-sinfoto', unit, cents: 75 });
    }
    const [passenger, driver, other] = await Promise.all(
      ['pasajera', 'mixta', 'sinfoto'].map((who) => signIn(service, who)),
    );
    const activity = (await passenger!.call('GET', '/client/activity?days=30')).data;
    const finance = (await driver!.call('GET', '/driver/finance')).data;
    const { wallet } = (await passenger!.call('GET', '/client/access-wallet')).data;
    const past = {
      spent: activity.summary.totalSpentVes,
      history: activity.history,
      movements: (await passenger!.call('GET', '/client/transactions?limit=100')).data.items,
      payouts: finance.liquidations,
      onBoard: (await other!.call('GET', '/client/fare-charges/pending')).data.charge,
    };
    const now = [wallet.balanceBs, wallet.exchangeRateLabel, finance.amountDueToKeltoVes];
    await service.stop();
    return { past, now };
  };

  const before = await readAt(36.5);
  const after = await readAt(50.25);
  expect(before.past.payouts).toHaveLength(2);
  expect(before.past.onBoard.exchangeRate).toBe(36.5);
  expect(after.past).toEqual(before.past);
  expect([before.now, after.now]).toEqual([
    [912.5, 'BCV Bs 36,50', 456.25],
    [1256.25, 'BCV Bs 50,25', 628.13],
  ]);
});

test('waiting until the bolívar is worth less makes no order cheaper', async () => {
  const { store } = memoryStore();
  const before = await startService({ ...SETTINGS, store, exchangeRate: 40 });
  const wanted = { purpose: 'RECHARGE', accountId: 'cuenta-sinfoto', cents: 1000 } as const;
  const { id } = createOrder(before.world, wanted);
  endOrder(before.world, before.world.orders.get(id)!, 'EXPIRED');
  await before.stop();

  const { world, stop } = await startService({ ...SETTINGS, store, exchangeRate: 80 });
  payOrder(world, world.orders.get(id)!);
  expect(world.ledger.balance('wallet/cuenta-sinfoto')).toBe(500);
  // This trip of the past month was never paid: its transfer didn't come.
  const [owed] = world.unpaidTripsOfUnit('unidad-mixta');
  expect(renewFare(world, owed!).amountVes).toBe(60);
  await stop();
});

test('a returned transfer shows the bolívares that were transferred, not those of another day', async () => {
  const { store } = memoryStore();
  const before = await startService({ ...SETTINGS, store, exchangeRate: 40 });
  const wishes = sampleRide({ paymentMethod: 'PAGO_MOVIL', exchangeRate: 40 });
  const { id } = createRide(before.world, 'cuenta-pasajera', wishes);
  matchRide(before.world, before.world.rides.get(id)!, before.world.units.get('unidad-mixta')!);
  cancelRide(before.world, before.world.rides.get(id)!, 'Prueba.');
  await before.stop();

  const { world, stop } = await startService({ ...SETTINGS, store, exchangeRate: 80 });
  const [owed] = world.unpaidTripsOfUnit('unidad-mixta');
  const [late] = world.ordersOfRide(owed!.id);
  payOrder(world, renewFare(world, owed!));
  payOrder(world, late!);
  payOrder(world, world.ordersOfRide(id)[0]!);
  const movements = movementsOf(world, 'cuenta-pasajera').map(({ write }) => write());
  const pages = [movements, historyOf(world, 'cuenta-pasajera', 0)];
  await stop();
  for (const title of ['Pago repetido', 'Devolución de viaje']) {
    const row = expect.objectContaining({ title, amountUsd: 0.38, amountVes: 30 });
    for (const page of pages) expect(page).toContainEqual(row);
  }
  // Its first order had expired, so it was paid at today's rate.
  expect(pages[1]).toContainEqual(expect.objectContaining({ id: owed!.id, amountVes: 60 }));
});
