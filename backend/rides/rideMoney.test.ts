import type { PaymentMethod } from '@/domain/tripPayment';

import { confirmUnpaidTrip, unpaidTripRecord, unpaidTrips } from '../finance/unpaidTrips';
import { answerStopChange } from '../journeys/stopChanges';
import type { Pot } from '../ledger/ledger';
import type { Order } from '../orders/order';
import {
  createOrder,
  endOrder,
  orderOfRide,
  payOrder,
  renewFare,
  reviewOrder,
} from '../orders/orders';
import { sampleRide } from '../seeds/sampleRide';
import { startService } from '../service';
import type { Service } from '../service';
import { signIn } from '../testing/people';
import { movementsOf } from '../wallet/movements';
import type { Ride, RideWishes } from './ride';
import {
  boardPassenger,
  cancelRide,
  completeRide,
  confirmCash,
  createRide,
  matchRide,
  missPassenger,
} from './rides';
import { decideStopChange, quoteStopChange } from './stopChange';
import { askForStop, reportDropoff } from './tripWishes';

let service: Service;
beforeAll(async () => {
  service = await startService({ port: 0 });
});
beforeEach(() => service.reset());
afterEach(() => {
  const cents = service.world.ledger.balances().map(([, balance]) => balance);
  expect(cents.reduce((sum, balance) => sum + balance, 0)).toBe(0);
});
afterAll(() => service.stop());

const WALLET = 'wallet/cuenta-pasajera';
const DRIVER = 'driver/cuenta-mixta';

function matchedRide(changes: Partial<RideWishes>) {
  const { world } = service;
  const unit = world.units.get('unidad-mixta');
  if (!unit) throw new Error('The seeds lost a unit');
  const ride = createRide(world, 'cuenta-pasajera', sampleRide(changes));
  matchRide(world, ride, unit);
  return ride;
}

/** Returns a function that says how much each of these pots has gained since this call. */
function watch(...pots: Pot[]) {
  const { ledger } = service.world;
  const before = pots.map((pot) => ledger.balance(pot));
  return () => pots.map((pot, index) => ledger.balance(pot) - (before[index] ?? 0));
}

// A fare of 75 cents, and 15 of them for Kelto.
const GAINS: Record<PaymentMethod, [passenger: number, driver: number]> = {
  KELTO_BALANCE: [-75, 60],
  PAGO_MOVIL: [0, 60],
  CASH: [0, -15],
  USD_CASH: [0, -15],
  USDT: [0, 60],
};
test.each(Object.entries(GAINS))('a ride paid by %s moves %j cents', (way, expected) => {
  const { world } = service;
  const gained = watch(WALLET, DRIVER);
  const ride = matchedRide({ paymentMethod: way as PaymentMethod });
  boardPassenger(world, ride);
  const order = orderOfRide(world, ride);
  // Do everything twice, since the first answer may have been lost.
  for (const _ of 'twice') {
    if (order) payOrder(world, order);
    if (way.endsWith('CASH')) confirmCash(world, ride);
    completeRide(world, ride);
  }
  expect(ride.paymentStatus).toBe('PAID');
  expect(gained()).toEqual(expected);
  expect(world.ledger.balance(`ride/${ride.id}`)).toBe(0);
});

test('money that arrives after the trip is settled on arrival', () => {
  const { world } = service;
  const gained = watch(DRIVER);
  const ride = matchedRide({ paymentMethod: 'PAGO_MOVIL', extraUsdCents: 25 });
  boardPassenger(world, ride);
  completeRide(world, ride);
  expect(ride.paymentStatus).toBe('PENDING');
  expect(gained()).toEqual([0]);
  const order = orderOfRide(world, ride);
  expect(order?.amountVes).toBe(36.5);
  if (order) payOrder(world, order);
  expect(ride.paymentStatus).toBe('PAID');
  expect(gained()).toEqual([80]);
});

test('the driver gets paid even if a notification can’t be sent', () => {
  const { world } = service;
  const report = jest.spyOn(console, 'error').mockImplementation();
  const gained = watch(DRIVER);
  const ride = matchedRide({ paymentMethod: 'KELTO_BALANCE' });
  boardPassenger(world, ride);
  let isBroken = true;
  world.onEvent(() => {
    if (isBroken) throw new Error('No line');
  });
  completeRide(world, ride);
  isBroken = false;
  expect(gained()).toEqual([60]);
  expect(report).toHaveBeenCalled();
  report.mockRestore();
});

test.each([
  ['cancelled while it searches', 'CANCELLED'],
  ['cancelled on the way', 'CANCELLED'],
  ['missed by the passenger', 'NO_SHOW'],
  ['expired', 'EXPIRED'],
])('the fare on hold is returned when a ride is %s', async (how, status) => {
  const { world, clock } = service;
  const gained = watch(WALLET);
  const paymentMethod = 'KELTO_BALANCE';
  const isSearching = how === 'expired' || how.includes('searches');
  const ride = isSearching
    ? createRide(world, 'cuenta-pasajera', sampleRide({ paymentMethod }))
    : matchedRide({ paymentMethod });
  expect(gained()).toEqual([-75]);
  if (how.startsWith('cancelled')) cancelRide(world, ride, 'Prueba.');
  if (how.startsWith('missed')) missPassenger(world, ride, false);
  await clock.advance(151_000);
  expect(ride).toMatchObject({ status, paymentStatus: 'REFUNDED' });
  expect(gained()).toEqual([0]);
});

test('a cancelled ride returns a paid transfer to the balance, and cancels an open order', () => {
  const { world } = service;
  const gained = watch(WALLET);
  const paid = matchedRide({ paymentMethod: 'PAGO_MOVIL' });
  const order = orderOfRide(world, paid);
  if (order) payOrder(world, order);
  cancelRide(world, paid, 'Prueba.');
  expect(paid.paymentStatus).toBe('REFUNDED');
  expect(gained()).toEqual([75]);

  const open = matchedRide({ paymentMethod: 'PAGO_MOVIL' });
  cancelRide(world, open, 'Prueba.');
  expect(open.paymentStatus).toBe('CANCELLED');
  expect(orderOfRide(world, open)?.status).toBe('CANCELLED');
  expect(gained()).toEqual([75]);

  const reviewed = matchedRide({ paymentMethod: 'PAGO_MOVIL' });
  const transfer = orderOfRide(world, reviewed)!;
  reviewOrder(world, transfer);
  cancelRide(world, reviewed, 'Prueba.');
  payOrder(world, transfer);
  expect(reviewed.paymentStatus).toBe('REFUNDED');
  expect(gained()).toEqual([150]);
});

describe('a transfer that arrives late', () => {
  const newestNotice = async (): Promise<string> => {
    const { call } = await signIn(service, 'pasajera');
    return (await call('GET', '/client/notifications')).data[0].title;
  };
  const lapsed = async (order: Order) => {
    await service.clock.advance(61 * 60_000);
    expect(order.status).toBe('EXPIRED');
  };

  test('pays for the ride even if its order has expired, and a second one goes to the balance', async () => {
    const { world } = service;
    const gained = watch(WALLET, DRIVER);
    const ride = matchedRide({ paymentMethod: 'PAGO_MOVIL' });
    const first = orderOfRide(world, ride)!;
    boardPassenger(world, ride);
    await service.clock.advance(50 * 60_000);
    expect(first.status).toBe('PENDING'); // a long ride isn't over yet
    await lapsed(first);
    completeRide(world, ride);
    const second = renewFare(world, ride);
    payOrder(world, first);
    expect([ride.paymentStatus, second.status]).toEqual(['PAID', 'CANCELLED']);
    expect(gained()).toEqual([0, 60]);
    await service.clock.advance(1000);
    for (const _ of 'twice') payOrder(world, second);
    expect(gained()).toEqual([75, 60]);
    expect(orderOfRide(world, ride)).toBe(first);
    const told = movementsOf(world, 'cuenta-pasajera')
      .map(({ write }) => write())
      .filter(({ title }) => /repetido/.test(title));
    expect(told).toMatchObject([{ direction: 'CREDIT', amountUsd: 0.75 }]);
    expect(await newestNotice()).toBe('Devolvimos tu dinero');
  });

  test('goes to the balance if the ride was cancelled, and the passenger is notified', async () => {
    const { world } = service;
    const gained = watch(WALLET);
    const ride = matchedRide({ paymentMethod: 'PAGO_MOVIL' });
    cancelRide(world, ride, 'Prueba.');
    for (const _ of 'twice') payOrder(world, orderOfRide(world, ride)!);
    expect(ride.paymentStatus).toBe('REFUNDED');
    expect(gained()).toEqual([75]);
    expect(await newestNotice()).toBe('Devolvimos tu dinero');
  });

  test.each([
    ['RECHARGE', [500, 0]],
    ['DEBT', [0, 500]],
  ] as const)('is credited for a %s order that has ended: %j', async (purpose, expected) => {
    const { world } = service;
    for (const isCancelled of [true, false]) {
      const gained = watch(WALLET, DRIVER);
      const accountId = purpose === 'DEBT' ? 'cuenta-mixta' : 'cuenta-pasajera';
      const order = createOrder(world, { purpose, accountId, cents: 500 });
      if (isCancelled) endOrder(world, order, 'CANCELLED');
      else await lapsed(order);
      payOrder(world, order);
      expect(gained()).toEqual(expected);
    }
  });
});

test('a ride that costs more than the balance can’t be requested', () => {
  const { world } = service;
  const gained = watch(WALLET);
  const dear = sampleRide({ paymentMethod: 'KELTO_BALANCE', fareUsdCents: 1_000_000 });
  expect(() => createRide(world, 'cuenta-pasajera', dear)).toThrow('saldo suficiente');
  expect(world.liveRidesOfPassenger('cuenta-pasajera')).toEqual([]);
  expect(gained()).toEqual([0]);
});

test('another drop-off beside the line is free, and no payment is announced', () => {
  const { world } = service;
  const gained = watch(WALLET);
  const ride = matchedRide({
    destination: { label: 'Parada libre' },
    corridorDropoff: null,
    paymentMethod: 'KELTO_BALANCE',
  });
  boardPassenger(world, ride);
  const door = { ...ride.meetingPoint, lat: ride.meetingPoint.lat + 0.0004 };
  const proposal = quoteStopChange(world, ride, door);
  expect(proposal).toMatchObject({ extraCents: 0, dest: door });
  expect(proposal).not.toHaveProperty('paymentPlan');
  decideStopChange(world, ride, { proposalId: proposal.id, decision: 'REQUEST' });
  answerStopChange(world, ride, { proposalId: proposal.id, decision: 'ACCEPT' });
  expect(ride.destination).toMatchObject(door);
  expect(gained()).toEqual([-75]);
});

describe('another drop-off for a dollar more', () => {
  const free = { destination: { label: 'Parada libre' }, corridorDropoff: null };

  function askFor(ride: Ride): string {
    const { world } = service;
    const aside = { ...ride.meetingPoint, lat: ride.meetingPoint.lat + 0.003 };
    const { id: proposalId } = quoteStopChange(world, ride, aside);
    world.rides.update(ride, {
      stopChange: ride.stopChange && { ...ride.stopChange, extraCents: 100 },
    });
    decideStopChange(world, ride, { proposalId, decision: 'REQUEST' });
    return proposalId;
  }

  function askedFor(paymentMethod: RideWishes['paymentMethod'], extraUsdCents = 0) {
    const { world } = service;
    const ride = matchedRide({ ...free, paymentMethod, extraUsdCents });
    boardPassenger(world, ride);
    const proposalId = askFor(ride);
    const answer = (decision: 'ACCEPT' | 'COLLECT') =>
      answerStopChange(world, ride, { proposalId, decision, expectedExtraCents: 100 });
    return { ride, answer };
  }

  test('is paid from the balance at once, and goes to the driver together with the fare', () => {
    const gained = watch(WALLET, DRIVER);
    const { ride, answer } = askedFor('KELTO_BALANCE');
    for (const _ of 'twice') answer('ACCEPT');
    const repeated = { proposalId: ride.stopChange?.id ?? '', decision: 'REQUEST' } as const;
    expect(decideStopChange(service.world, ride, repeated).status).toBe('ACCEPTED');
    expect(gained()).toEqual([-175, 0]);
    completeRide(service.world, ride);
    expect(gained()).toEqual([-175, 140]);
  });

  test('has to be paid by the passenger even on a free ride', () => {
    const { accounts } = service.world;
    accounts.update(accounts.get('cuenta-vecindad-5')!, { firstPaidTripAt: 1 });
    const gained = watch(WALLET, DRIVER, 'kelto');
    const { ride, answer } = askedFor('KELTO_BALANCE');
    answer('ACCEPT');
    expect(gained()).toEqual([-100, 0, -75]);
    completeRide(service.world, ride);
    expect(gained()).toEqual([-100, 140, -40]);
  });

  test('is refused if the balance is too low, whether at the request or when the driver accepts', () => {
    const { world } = service;
    const { ride, answer } = askedFor('KELTO_BALANCE');
    world.ledger.move('fee/all', WALLET, 'kelto', world.ledger.balance(WALLET) - 99);
    const gained = watch(WALLET);
    for (const _ of 'twice') expect(() => answer('ACCEPT')).toThrow('saldo suficiente');
    expect(gained()).toEqual([0]);
    expect(ride).toMatchObject({
      stopChange: { status: 'REJECTED', isUnaffordable: true },
      destination: free.destination,
    });
    expect(() => askFor(ride)).toThrow('No tienes saldo suficiente.');
    expect(ride.stopChange?.status).toBe('QUOTED');
  });

  test.each([
    [119_000, 'ACCEPTED', 150],
    [121_000, 'REQUESTED', 50],
  ])(
    'is added to the cash that is due, if the driver answers in time: after %d ms',
    async (ms, status, due) => {
      const { ride, answer } = askedFor('CASH', 50);
      await service.clock.advance(ms);
      try {
        answer('ACCEPT');
      } catch (error) {
        expect((error as Error).message).toContain('venció');
      }
      expect(ride).toMatchObject({ extraUsdCents: due, stopChange: { status } });
    },
  );

  test('can be accepted for two minutes, however long the passenger read the price', async () => {
    const { world, clock } = service;
    const ride = matchedRide(free);
    boardPassenger(world, ride);
    const { id: proposalId } = quoteStopChange(world, ride, ride.meetingPoint);
    await clock.advance(110_000);
    decideStopChange(world, ride, { proposalId, decision: 'REQUEST' });
    await clock.advance(110_000);
    answerStopChange(world, ride, { proposalId, decision: 'ACCEPT' });
    expect(ride.stopChange?.status).toBe('ACCEPTED');
  });

  test.each(['has got off', 'asks for a stop'])('costs nothing once the passenger %s', (how) => {
    const { world } = service;
    const gained = watch(WALLET);
    const { ride, answer } = askedFor('KELTO_BALANCE');
    if (how === 'has got off') reportDropoff(world, ride);
    else askForStop(world, ride, { noticeId: 'aviso', mode: 'NEXT' });
    expect(() => answer('ACCEPT')).toThrow('La solicitud del pasajero cambió.');
    expect(gained()).toEqual([-75]);
  });

  test('is collected separately if the driver has already received the fare', () => {
    const { world } = service;
    const gained = watch(DRIVER);
    const { ride, answer } = askedFor('CASH');
    confirmCash(world, ride);
    answer('ACCEPT');
    expect(ride).toMatchObject({ extraUsdCents: 0, stopChange: { surcharge: { status: 'DUE' } } });
    for (const _ of 'twice') answer('COLLECT');
    completeRide(world, ride);
    expect(gained()).toEqual([-35]);
  });

  test('stays in the list of unpaid trips until the driver has collected it', async () => {
    const { world } = service;
    const gained = watch(DRIVER);
    const { ride, answer } = askedFor('CASH');
    confirmCash(world, ride);
    answer('ACCEPT');
    completeRide(world, ride);
    const { call } = await signIn(service, 'pasajera');
    const [notice] = (await call('GET', '/client/notifications')).data;
    expect(notice.message).toContain('el recargo de Bs. 36,50');
    const owed = () => unpaidTrips(world, 'cuenta-mixta').filter(({ id }) => id === ride.id);
    expect(owed().map((each) => unpaidTripRecord(world, 'cuenta-mixta', each))).toMatchObject([
      { fareUsdCents: 100, paymentStatus: 'DUE' },
    ]);
    const activity = async () => (await call('GET', '/client/activity')).data;
    const before = await activity();
    expect(before.history[0]).toMatchObject({ paymentStatus: 'DUE', amountVes: 36.5 });
    const confirm = (cents: number) => confirmUnpaidTrip(world, 'cuenta-mixta', ride.id, cents);
    expect(() => confirm(75)).toThrow('El importe cambió');
    for (const _ of 'twice') confirm(100);
    expect(owed()).toEqual([]);
    const after = await activity();
    expect(after.history[0]).toMatchObject({ paymentStatus: 'PAID', amountUsd: 1.75 });
    const count = before.summary.pendingPaymentCount - after.summary.pendingPaymentCount;
    expect(count).toBe(1);
    expect(gained()).toEqual([-35]);
  });
});
