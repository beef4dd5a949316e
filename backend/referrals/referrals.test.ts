import type { Account } from '../accounts/account';
import { referralCode } from '../accounts/account';
import { recharge } from '../orders/recharges';
import type { RideWishes } from '../rides/ride';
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
import type { Service } from '../service';
import { signIn, stranger } from '../testing/people';
import type { Person } from '../testing/people';

const INVITER = 'cuenta-sinunidad';
const DRIVER = 'driver/cuenta-mixta';

let service: Service;
let inviter: Person;
beforeAll(async () => {
  service = await startService({ port: 0 });
  inviter = await signIn(service, 'sinunidad');
});
beforeEach(() => service.reset());
afterAll(() => service.stop());

function begin(passengerId: string, paymentMethod: RideWishes['paymentMethod']) {
  const { world } = service;
  const ride = createRide(world, passengerId, sampleRide({ paymentMethod, extraUsdCents: 25 }));
  matchRide(world, ride, world.units.get('unidad-mixta')!);
  return ride;
}

function travel(passengerId: string, paymentMethod: RideWishes['paymentMethod']) {
  const ride = begin(passengerId, paymentMethod);
  boardPassenger(service.world, ride);
  if (ride.paymentStatus === 'DUE') confirmCash(service.world, ride);
  completeRide(service.world, ride);
}

const counts = async () => {
  const { data } = await inviter.call('GET', '/client/referrals');
  return [data.earnedFreeRides, data.redeemedFreeRides, data.availableFreeRides];
};
const balance = (pot: 'kelto' | `${'wallet' | 'driver'}/${string}`) =>
  service.world.ledger.balance(pot);

/** Registers as the app does, with the inviter's code. */
async function comeInvited(email: string, phone: string): Promise<Account> {
  const call = stranger(service);
  const { data: terms } = await call('GET', '/legal/documents/PASSENGER_TERMS');
  const { id } = service.world.accounts.get(INVITER)!;
  await call('POST', '/auth/register/client', {
    name: 'Invitada Kelto',
    email,
    phone,
    password: 'contraseña',
    city: 'Maturín',
    referralCode: referralCode({ id }).toLowerCase(),
    legalConsent: { ...terms, accepted: true },
  });
  const code = service.outbox.at(-1)?.code;
  await call('POST', '/auth/register/verify', { email, code });
  return service.world.accounts.find(email)!;
}

test('whoever leaves and comes back brings nobody a second free ride', async () => {
  const { world } = service;
  const [email, phone] = ['invitada@example.com', '0424-5550177'];
  const { id } = await comeInvited(email, phone);
  travel(id, 'CASH');
  expect(await counts()).toEqual([0, 0, 0]);
  recharge(world, id, 200);
  travel(id, 'KELTO_BALANCE');
  expect(await counts()).toEqual([1, 0, 1]);

  const left = await signIn(service, email, 'contraseña');
  const farewell = { password: 'contraseña', confirmation: 'ELIMINAR' };
  expect((await left.call('DELETE', '/client/account', farewell)).status).toBe(200);
  const { data } = await inviter.call('GET', '/client/referrals');
  expect(data.invites).toMatchObject([{ name: 'Usuario eliminado', status: 'QUALIFIED' }]);
  for (const [newEmail, newPhone] of [
    [email, '0424-5550178'],
    ['otra@example.com', '+58 424 5550177'],
  ] as const) {
    const { id: newId } = await comeInvited(newEmail, newPhone);
    recharge(world, newId, 200);
    travel(newId, 'KELTO_BALANCE');
    expect(await counts()).toEqual([1, 0, 1]);
  }
});

test('Kelto pays the next ride by balance, also of an empty one, once it ends well', async () => {
  const { world } = service;
  const { id } = await comeInvited('invitada@example.com', '0424-5550177');
  recharge(world, id, 200);
  travel(id, 'KELTO_BALANCE');
  const [given, earned] = [balance('kelto'), balance(DRIVER)];

  travel(INVITER, 'CASH');
  await service.clock.advance(1000);
  cancelRide(world, begin(INVITER, 'KELTO_BALANCE'), 'Prueba.');
  await service.clock.advance(1000);
  expect([balance(`wallet/${INVITER}`), await counts()]).toEqual([0, [1, 0, 1]]);
  expect(balance('kelto') - given).toBe(20);

  const free = begin(INVITER, 'KELTO_BALANCE');
  const { wallet } = (await inviter.call('GET', '/client/access-wallet')).data;
  expect(wallet).toMatchObject({ reservedRideUsd: 0, totalWithReservedUsd: 0, freeRides: 1 });
  boardPassenger(world, free);
  for (const _ of 'twice') completeRide(world, free);
  expect([balance(`wallet/${INVITER}`), await counts()]).toEqual([0, [1, 1, 0]]);
  // A fare of a dollar for the driver, less a fifth for Kelto, and a fifth of the one in cash.
  expect([balance('kelto') - given, balance(DRIVER) - earned]).toEqual([-60, 60]);
  expect(() => begin(INVITER, 'KELTO_BALANCE')).toThrow('saldo suficiente');

  const { history, summary } = (await inviter.call('GET', '/client/activity?days=7')).data;
  expect(summary).toMatchObject({ trips: 2, totalSpentUsd: 1, averageFareUsd: 1 });
  expect(history).toMatchObject([
    { paymentMethod: 'FREE_RIDE', amountUsd: 0, status: 'COMPLETED' },
    { status: 'CANCELLED', amountUsd: 0 },
    { paymentMethod: 'CASH', amountUsd: 1 },
  ]);
});
