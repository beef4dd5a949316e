import { DAY_MS } from '@/domain/venezuelaTime';

import type { Account } from '../accounts/account';
import { newAccount, referralCode } from '../accounts/account';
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
import { memoryStore } from '../testing/memoryStore';
import { signIn, stranger } from '../testing/people';
import type { Person } from '../testing/people';
import type { World } from '../world';
import { freeRidesOf } from './referrals';

const INVITER = 'cuenta-sinunidad';
const DRIVER = 'driver/cuenta-mixta';

let service: Service;
let inviter: Person;
beforeAll(async () => {
  service = await startService({ port: 0 });
  inviter = await signIn(service, 'sinunidad');
});
beforeEach(() => service.reset());
/** Services that a single test has started, besides the shared one. */
const running: Service[] = [];
afterEach(async () => void (await Promise.all(running.splice(0).map((each) => each.stop()))));
afterAll(() => service.stop());

interface Way {
  world?: World;
  unit?: string;
}

function begin(
  passengerId: string,
  paymentMethod: RideWishes['paymentMethod'],
  { world = service.world, unit = 'unidad-mixta' }: Way = {},
) {
  const ride = createRide(world, passengerId, sampleRide({ paymentMethod, extraUsdCents: 25 }));
  matchRide(world, ride, world.units.get(unit)!);
  return ride;
}

function travel(passengerId: string, paymentMethod: RideWishes['paymentMethod'], way: Way = {}) {
  const { world = service.world } = way;
  const ride = begin(passengerId, paymentMethod, way);
  boardPassenger(world, ride);
  if (ride.paymentStatus === 'DUE') confirmCash(world, ride);
  completeRide(world, ride);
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

test('an invited person who deletes the account and registers again earns no second free ride', async () => {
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

test('an e-mail address, phone or document counts only once, even after it was changed', async () => {
  const invites = async () => (await inviter.call('GET', '/client/referrals')).data.invites.length;
  const rename = async (from: string, changes: object) => {
    const { call } = await signIn(service, from, 'contraseña');
    const { data: profile } = await call('GET', '/client/profile');
    expect((await call('PUT', '/client/profile', { ...profile, ...changes })).status).toBe(200);
  };
  await comeInvited('una@example.com', '0424-5550171');
  await rename('una@example.com', { email: 'otra@example.com', documentId: 'V-1.234.567' });
  await rename('otra@example.com', { phone: '0424-5550172', documentId: '' });
  expect(await invites()).toBe(1);

  await service.clock.advance(8 * DAY_MS);
  inviter = await signIn(service, 'sinunidad');
  await comeInvited('una@example.com', '0424-5550173');
  await comeInvited('tercera@example.com', '0424-5550171');
  expect(await invites()).toBe(1);
  // Somebody without a document counts as a different person.
  await comeInvited('cuarta@example.com', '0424-5550174');
  await rename('cuarta@example.com', { city: 'Caripe' });
  expect(await invites()).toBe(2);
  // An address belongs to whoever can read it, not to somebody who has only typed it.
  await rename('cuarta@example.com', { email: 'quinta@example.com' });
  await comeInvited('quinta@example.com', '0424-5550175');
  expect(await invites()).toBe(3);
  await rename('cuarta@example.com', { documentId: 'v1234567' });
  expect(await invites()).toBe(2);
});

test.each<[string, number, string]>([
  ['another driver', 0, 'unidad-conductor-1'],
  ['the same driver a week later', 7 * DAY_MS, 'unidad-mixta'],
])(
  'a fourth invitation with one driver counts only after a trip with %s, even after a restart',
  async (_, ms, unit) => {
    const { store } = memoryStore();
    const start = async () => {
      const started = await startService({ port: 0, seedPassword: 'clave', store });
      running.push(started);
      return started;
    };
    const before = await start();
    const referredBy = referralCode({ id: INVITER });
    const { passwordHash } = before.world.accounts.get(INVITER)!;
    for (const [index, id] of ['a', 'b', 'c', 'd', 'e'].entries()) {
      const phone = `042455501${index}`;
      const person = {
        id,
        name: id,
        email: `${id}@example.com`,
        phone,
        passwordHash,
        referredBy,
      };
      before.world.accounts.add(newAccount({ ...person, createdAt: before.clock.now() }));
      recharge(before.world, id, 1000);
      travel(id, 'KELTO_BALANCE', before);
    }
    // The fifth invitation doesn't count either, not even after the invited person has deleted
    // their account.
    const last = await signIn(before, 'e@example.com', 'clave');
    const farewell = { password: 'clave', confirmation: 'ELIMINAR' };
    expect((await last.call('DELETE', '/client/account', farewell)).status).toBe(200);
    await running.pop()?.stop();

    const after = await start();
    const earned = () => freeRidesOf(after.world, after.world.accounts.get(INVITER)!).earned;
    expect(earned()).toBe(3);
    travel('d', 'KELTO_BALANCE', after);
    expect(earned()).toBe(3);
    await after.clock.advance(ms);
    travel('d', 'KELTO_BALANCE', { world: after.world, unit });
    expect(earned()).toBe(4);
  },
);

test('Kelto pays for a free ride even if the balance is empty, and it is used up only when completed', async () => {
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
  // Kelto pays a dollar for the free ride, and gets a fifth of that and of the cash fare.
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
