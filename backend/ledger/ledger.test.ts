import { Clock } from '../clock';
import { orderOfRide, payOrder } from '../orders/orders';
import type { Ride } from '../rides/ride';
import {
  boardPassenger,
  cancelRide,
  completeRide,
  confirmCash,
  createRide,
  matchRide,
} from '../rides/rides';
import { sampleRide } from '../seeds/sampleRide';
import { startService } from '../service';
import { Journal } from '../store/journal';
import type { Change, Store } from '../store/store';
import { Ledger } from './ledger';

/**
 * A store that remembers each write separately, so that a test can cut the power after any of them.
 */
function writesOf(before: readonly (readonly Change[])[] = []) {
  const writes = [...before];
  const store: Store = {
    async load() {
      const kept = new Map<string, Change>();
      for (const each of writes.flat()) kept.set(`${each.kind}/${each.id}`, each);
      return JSON.parse(JSON.stringify([...kept.values()]));
    },
    picture: async () => null,
    pastOf: async () => [],
    async write(changes) {
      writes.push(JSON.parse(JSON.stringify(changes)));
    },
    close: async () => undefined,
  };
  return { store, writes };
}

/** How much money a ride must hold at each moment, whatever has happened to the service. */
function heldCents({ paymentMethod, paymentStatus, endedAt, fareUsdCents }: Ride): number {
  const isHeld = paymentStatus === 'HELD' || paymentStatus === 'PAID';
  return isHeld && endedAt === null && !paymentMethod.endsWith('CASH') ? fareUsdCents : 0;
}

test('an amount moves only once for each id, and a passenger’s balance can’t be overdrawn', async () => {
  const ledger = new Ledger(new Clock(), await Journal.open());
  ledger.move('recharge/a', 'bank', 'wallet/a', 500);
  ledger.move('recharge/a', 'bank', 'wallet/a', 500);
  expect(() => ledger.move('hold/a', 'wallet/a', 'ride/a', 501)).toThrow('saldo suficiente');
  expect(() => ledger.move('hold/b', 'wallet/a', 'ride/a', 0.5)).toThrow('0.5');
  ledger.move('commission/a', 'driver/a', 'kelto', 20);
  expect(ledger.balances()).toEqual([
    ['bank', -500],
    ['wallet/a', 500],
    ['driver/a', -20],
    ['kelto', 20],
  ]);
});

test('whenever the power fails, every ride still agrees with its money', async () => {
  const { store, writes } = writesOf();
  const service = await startService({ port: 0, store });
  const { world } = service;
  const unit = world.units.get('unidad-mixta');
  if (!unit) throw new Error('The seeds lost a unit');
  await new Promise(setImmediate);
  const seeded = writes.length;

  for (const paymentMethod of ['KELTO_BALANCE', 'PAGO_MOVIL', 'CASH'] as const) {
    for (const isCancelled of [true, false]) {
      const ride = createRide(world, 'cuenta-pasajera', sampleRide({ paymentMethod }));
      const steps = [
        () => matchRide(world, ride, unit),
        () => {
          const order = orderOfRide(world, ride);
          if (order) payOrder(world, order);
        },
        ...(isCancelled
          ? [() => cancelRide(world, ride, 'Prueba.')]
          : [
              () => boardPassenger(world, ride),
              () => paymentMethod === 'CASH' && confirmCash(world, ride),
              () => completeRide(world, ride),
            ]),
      ];
      for (const step of steps) {
        await new Promise(setImmediate);
        step();
      }
    }
  }
  await new Promise(setImmediate);
  await service.stop();
  expect(writes.length - seeded).toBeGreaterThan(15);

  for (let count = seeded; count <= writes.length; count += 1) {
    const { store: rest } = writesOf(writes.slice(0, count));
    const after = await startService({ port: 0, store: rest });
    const { ledger, rides } = after.world;
    const total = ledger.balances().reduce((sum, [, cents]) => sum + cents, 0);
    const wrong = rides
      .all()
      .filter((ride) => ledger.balance(`ride/${ride.id}`) !== heldCents(ride))
      .map(({ id, status, paymentStatus }) => ({ id, status, paymentStatus }));
    const unsettled = rides
      .all()
      .filter(({ status, paymentStatus }) => status === 'COMPLETED' && paymentStatus === 'PAID')
      .filter(({ id }) => !ledger.find(`commission/${id}`));
    await after.stop();
    expect({ count, total, wrong, unsettled }).toEqual({
      count,
      total: 0,
      wrong: [],
      unsettled: [],
    });
  }
}, 60_000);
