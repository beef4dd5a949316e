import type { Notification } from '@/domain/messages';

import type { Order } from '../orders/order';
import { createOrder, payOrder, refuseReport, reviewOrder } from '../orders/orders';
import { book } from '../reservations/booking';
import { acceptReservation } from '../reservations/commitment';
import { boardPassenger, completeRide, createRide, matchRide } from '../rides/rides';
import { sampleRide } from '../seeds/sampleRide';
import { startService } from '../service';
import type { Service } from '../service';
import { memoryStore } from '../testing/memoryStore';
import { payLastTrip, signIn } from '../testing/people';
import type { Person } from '../testing/people';
import { startUnit } from '../units/units';

let service: Service;
beforeAll(async () => {
  service = await startService({ port: 0 });
});
beforeEach(() => service.reset());
afterAll(() => service.stop());

const leave = ({ call }: Person, changes: object = {}) => {
  const body = { password: service.seeds.password, confirmation: 'ELIMINAR', ...changes };
  return call('DELETE', '/client/account', body);
};
/** The demo driver owes Kelto the commission of cash rides. */
const payDebt = () => {
  const { world } = service;
  const cents = -world.ledger.balance('driver/cuenta-mixta');
  payOrder(world, createOrder(world, { purpose: 'DEBT', accountId: 'cuenta-mixta', cents }));
};
const order = (purpose: 'RIDE' | 'RECHARGE') =>
  createOrder(service.world, { purpose, accountId: 'cuenta-mixta', cents: 75 });
const reserve = (passengerId: string, wishes: Partial<Parameters<typeof book>[3]> = {}) => {
  const { world, clock } = service;
  const passenger = world.accounts.get(passengerId)!;
  const quote = { id: `cotizacion-${world.reservations.size}`, wishes: sampleRide() };
  const scheduledAt = clock.now() + 7_200_000;
  const once = { frequency: 'ONCE', occurrenceCount: 1, fallbackAllowed: true } as const;
  const preference = wishes.driverId ? 'DRIVER' : 'ANY';
  return book(world, passenger, quote, { ...once, preference, scheduledAt, ...wishes })[0]!;
};

test('deleting an account signs its owner out at once, and removes their name everywhere', async () => {
  const { world } = service;
  const person = await signIn(service, 'pasajera');
  const driver = await signIn(service, 'mixta');
  const reservation = reserve('cuenta-pasajera');
  payLastTrip(service);
  const ride = createRide(world, 'cuenta-pasajera', sampleRide({ paymentMethod: 'CASH' }));
  matchRide(world, ride, world.units.get('unidad-mixta')!);
  boardPassenger(world, ride);
  completeRide(world, ride);
  expect((await leave(person, { password: 'otra' })).status).toBe(422);
  expect((await leave(person, { confirmation: 'eliminar' })).status).toBe(422);

  expect((await leave(person)).status).toBe(200);
  expect((await person.call('GET', '/auth/me')).status).toBe(401);
  await expect(signIn(service, 'pasajera')).rejects.toThrow('incorrectos');
  expect(reservation.state).toBe('CANCELLED');
  expect(JSON.stringify(world.accounts.get('cuenta-pasajera'))).not.toMatch(/Pasajera|0414|Juncal/);

  const { data } = await driver.call('GET', '/driver/ride-payment-incidents');
  expect(data.items).toMatchObject([{ passengerName: 'Usuario eliminado' }]);
  expect(world.ledger.balance('wallet/cuenta-pasajera')).toBe(2500);
  // Somebody else can now register with the e-mail address and the phone.
  const free = { email: 'pasajera@example.com', phone: '0414-5550101' };
  expect(() => world.accounts.refuseTaken(free)).not.toThrow();
});

test('the phone from which somebody paid is kept until the money arrives, or the account is deleted', async () => {
  const { world } = service;
  const person = await signIn(service, 'pasajera');
  const [paid, missing] = [1, 2].map(() => {
    const recharge = createOrder(world, {
      purpose: 'RECHARGE',
      accountId: 'cuenta-pasajera',
      cents: 500,
    });
    const report = { reference: '12345678', bank: '0102', senderPhone: '0414-5550199', at: 0 };
    reviewOrder(world, recharge, report);
    return recharge;
  }) as [Order, Order];
  payOrder(world, paid);
  refuseReport(world, missing);
  const phones = () => [paid, missing].map(({ report }) => report?.senderPhone);
  expect(phones()).toEqual(['', '0414-5550199']);
  payLastTrip(service);
  expect((await leave(person)).status).toBe(200);
  expect(phones()).toEqual(['', '']);
  // The money may still arrive, and its reference belongs to the records of payments.
  payOrder(world, missing);
  expect(missing).toMatchObject({ status: 'PAID', report: { reference: '12345678' } });
});

test('the phone of a payment that an earlier version has saved is removed at the next start', async () => {
  const options = { port: 0, seedPassword: 'clave', store: memoryStore().store };
  const former = await startService(options);
  const wanted = { purpose: 'RECHARGE', accountId: 'cuenta-pasajera', cents: 500 } as const;
  const order = createOrder(former.world, wanted);
  payOrder(former.world, order);
  const report = { reference: '12345678', bank: '0102', senderPhone: '0414-5550199', at: 0 };
  former.world.orders.update(order, { report });
  await former.stop();
  const later = await startService(options);
  await later.stop();
  expect(later.world.orders.get(order.id)?.report).toEqual({ ...report, senderPhone: '' });
});

test('a deleted driver is nobody’s favourite, and other drivers can take over their reservations', async () => {
  const { world } = service;
  const driver = await signIn(service, 'mixta');
  const passenger = await signIn(service, 'pasajera');
  const photo = (await driver.call('GET', '/driver/me')).data.avatarUrl;
  const reservation = reserve('cuenta-pasajera');
  const account = world.accounts.get('cuenta-mixta')!;
  acceptReservation(world, reservation, account, world.units.get('unidad-mixta')!);
  const meant = reserve('cuenta-pasajera', { driverId: 'cuenta-mixta' });
  await passenger.call('POST', '/client/favorite-drivers/cuenta-mixta');

  payDebt();
  expect((await leave(driver)).status).toBe(200);
  expect((await fetch(photo)).status).toBe(404);
  expect((await passenger.call('GET', '/client/favorite-drivers')).data).toEqual([]);
  expect(reservation).toMatchObject({ state: 'PENDING', driverId: null });
  expect(meant.fallbackOpenedAt).not.toBeNull();
  const { data } = await passenger.call('GET', '/client/trips?status=COMPLETED&limit=1');
  expect(data.items).toMatchObject([{ driver: { id: '', name: 'Usuario eliminado' } }]);
});

test('passengers are told at once, and once for a series, that their chosen driver has left', async () => {
  const driver = await signIn(service, 'mixta');
  const passenger = await signIn(service, 'pasajera');
  const chosen = { driverId: 'cuenta-mixta' };
  service.world.reservations.clear();
  reserve('cuenta-pasajera', chosen);
  reserve('cuenta-pasajera', { ...chosen, fallbackAllowed: false });
  reserve('cuenta-pasajera', { ...chosen, frequency: 'DAILY', occurrenceCount: 3 });
  payDebt();
  await leave(driver);
  const { data } = await passenger.call('GET', '/client/notifications');
  const told = data.filter(({ title }: Notification) => title === 'Tu viaje reservado');
  expect(told.map(({ message }: Notification) => message.split(' · ').at(-1)).reverse()).toEqual([
    'Tu conductor no podrá llevarte. Buscamos otro.',
    expect.stringMatching(/^Tu conductor no podrá llevarte. Cancela esta reserva/),
    expect.stringMatching(/Buscamos otro. Lo mismo vale para el resto de la serie.$/),
  ]);
});

test.each([
  ['a ride', /viaje/, () => createRide(service.world, 'cuenta-mixta', sampleRide())],
  [
    'a workday',
    /jornada/,
    () => {
      const unit = service.world.units.get('unidad-mixta')!;
      startUnit(service.world, unit, 'trayecto-t-01', sampleRide().origin);
    },
  ],
  ['a transfer for the last trip', /último viaje/, () => order('RIDE')],
  ['an open recharge', /Cancélala/, () => order('RECHARGE')],
  ['a recharge in review', /revisión/, () => reviewOrder(service.world, order('RECHARGE'))],
  [
    'a payout',
    /ganancias/,
    () => service.world.ledger.move('fee/x', 'kelto', 'driver/cuenta-mixta', 2000),
  ],
  [
    'a debt',
    /^Debes \$30,00 a Kelto. Págalos por Pago Móvil/,
    () => service.world.ledger.move('fee/x', 'driver/cuenta-mixta', 'kelto', 3000),
  ],
])('an account with %s can’t be deleted', async (_, reason, begin) => {
  const person = await signIn(service, 'mixta');
  payDebt();
  begin();
  expect(await leave(person)).toMatchObject({
    status: 409,
    message: expect.stringMatching(reason),
  });
  expect((await person.call('GET', '/auth/me')).data.name).toBe('Conductora Kelto');
});
