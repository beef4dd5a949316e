import { startService } from '../service';
import type { Service } from '../service';
import { payLastTrip, signIn } from '../testing/people';
import { FairQueue } from './fairQueue';

let service: Service;
let newcomer: Record<string, unknown>;
beforeAll(async () => {
  // Behind a proxy, which says where each call comes from.
  service = await startService({ port: 0, publicOrigin: 'https://kelto.example.com' });
  const terms = await from('10.0.0.1')('/legal/documents/PASSENGER_TERMS');
  newcomer = {
    name: 'Recién Llegada',
    email,
    phone: '04245550199',
    password: 'de la dueña',
    city: 'Maturín',
    referralCode: '',
    legalConsent: { ...terms.data, accepted: true },
  };
});
beforeEach(() => service.reset());
afterAll(() => service.stop());

const email = 'nueva@example.com';
const OWNER = '10.0.0.1';
const STRANGER = '10.0.0.2';
const strangers = { name: 'Un Extraño', phone: '04245550666', password: 'del extraño' };

const from = (ip: string) => async (path: string, body?: object) => {
  const response = await fetch(service.apiUrl + path, {
    method: body ? 'POST' : 'GET',
    headers: { 'content-type': 'application/json', 'x-forwarded-for': ip },
    body: body && JSON.stringify(body),
  });
  return { status: response.status, ...(await response.json()) };
};
const register = (ip: string, changes = {}) =>
  from(ip)('/auth/register/client', { ...newcomer, ...changes });
const login = (password: string) =>
  from(OWNER)('/auth/login', { emailOrPhone: email, password, role: 'CLIENT' });

test.each([0, 3])(
  'with mail %d, a newcomer confirms her own registration, not a stranger’s for the same address',
  async (mail) => {
    await register(OWNER);
    for (const _ of 'abc') await register(STRANGER, strangers);
    const { code } = service.outbox[mail]!;
    const { data } = await from(OWNER)('/auth/register/verify', { email, code });
    expect(data.user).toMatchObject({ name: newcomer.name, phone: newcomer.phone });
    expect((await login(strangers.password)).status).toBe(401);
    expect((await login('de la dueña')).status).toBe(200);
  },
);

test('a stranger with the same IP address can’t take over a newcomer’s account either', async () => {
  await register(OWNER, { key: 'hers' });
  for (const _ of 'abc') await register(OWNER, { ...strangers, key: 'his' });
  // The newest mail was sent for the stranger, and the newcomer's phone is in another network by
  // now.
  const code = service.outbox.at(-1)?.code;
  await from('10.9.9.9')('/auth/register/verify', { email, code, key: 'hers' });
  expect((await login(strangers.password)).status).toBe(401);
  expect((await login('de la dueña')).status).toBe(200);
});

test('an account that a stranger may have registered starts without a password', async () => {
  await register(OWNER);
  await register(STRANGER, strangers);
  const { code } = service.outbox.at(-1)!;
  // The newcomer has left the house, and her phone has another IP address.
  const { data } = await from('10.9.9.9')('/auth/register/verify', { email, code });
  expect((await login(strangers.password)).status).toBe(401);
  expect((await login('')).status).toBe(401);
  const notices = await fetch(`${service.apiUrl}/client/notifications`, {
    headers: { authorization: `Bearer ${data.token}` },
  });
  expect(await notices.text()).toContain('Crea tu contraseña');

  await from(OWNER)('/auth/forgot-password', { email });
  const reset = { email, code: service.outbox.at(-1)?.code, password: 'la nueva' };
  expect((await from(OWNER)('/auth/reset-password', reset)).status).toBe(200);
  expect((await login('la nueva')).status).toBe(200);
});

test('an address gets at most ten recovery mails, and the last code keeps working', async () => {
  const forgotten = { email: 'pasajera@example.com' };
  for (let time = 0; time < 100; time += 1) {
    await from(`10.1.0.${time % 7}`)('/auth/forgot-password', forgotten);
  }
  expect(service.outbox).toHaveLength(10);
  await service.clock.advance(29 * 60_000);
  await from(OWNER)('/auth/forgot-password', forgotten);
  await service.clock.advance(20 * 60_000);
  const reset = { ...forgotten, code: service.outbox.at(-1)?.code, password: 'otra-clave' };
  expect((await from(OWNER)('/auth/reset-password', reset)).status).toBe(200);
});

test.each([
  ['PUT', '/client/security/password', { newPassword: 'otra-clave' }, 'currentPassword'],
  ['DELETE', '/client/account', { confirmation: 'ELIMINAR' }, 'password'],
])(
  'after five wrong passwords, the next one for %s %s has to wait',
  async (method, path, body, field) => {
    payLastTrip(service);
    const { call } = await signIn(service, 'pasajera');
    const guess = (password: string) => call(method, path, { ...body, [field]: password });
    for (const _ of 'wrong') expect((await guess('x')).status).toBe(422);
    let isAnswered = false;
    const late = guess(service.seeds.password).finally(() => (isAnswered = true));
    await signIn(service, 'conductor');
    expect(isAnswered).toBe(false);
    await service.clock.advance(5000);
    expect((await late).status).toBe(200);
  },
);

test('a stranger can’t find out who has an account, but people still read it with their code', async () => {
  const taken = { phone: '04145550101' };
  for (let time = 0; time < 100; time += 1) {
    expect((await register(STRANGER, taken)).status).toBe(409);
  }
  const verify = (address: string, code: string) =>
    from(STRANGER)('/auth/register/verify', { email: address, code });
  const unknown = await verify('nadie@example.com', '000000');
  expect(await verify('pasajera@example.com', '000000')).toEqual(unknown);

  expect((await register(STRANGER, taken)).status).toBe(200);
  const { code } = service.outbox.at(-1)!;
  const message = expect.stringMatching(/teléfono ya tiene una.+Inicia sesión/);
  expect(await verify(email, code)).toMatchObject({ status: 400, message });
  expect((await register(OWNER, taken)).status).toBe(409);
});

test('one password can’t be tried on everybody’s account, but a whole class can sign in with it', async () => {
  const { clock, seeds } = service;
  const enter = async (name: string, ip = STRANGER) => {
    const body = { emailOrPhone: `${name}@example.com`, password: seeds.password };
    return (await from(ip)('/auth/login', body)).status;
  };
  const enterAll = async (names: readonly string[]) =>
    new Set(await Promise.all(names.map((name) => enter(name))));
  const nobody = (count: number) => Array.from({ length: count }, (_, index) => `nadie${index}`);
  await enterAll(nobody(90));
  for (let time = 0; time < 5; time += 1) {
    expect(await enterAll(['pasajera', 'conductor', 'mixta'])).toEqual(new Set([200]));
  }
  await enterAll(nobody(10));
  await enterAll(['otra', 'persona', 'más', 'por', 'favor']);

  let isAnswered = false;
  const late = enter('mixta').finally(() => (isAnswered = true));
  expect(await enter('mixta', OWNER)).toBe(200);
  expect(isAnswered).toBe(false);
  await clock.advance(5000);
  expect(await late).toBe(200);
});

test('callers take turns, and if too many calls are waiting, the busiest caller loses some', async () => {
  const queue = new FairQueue({ atOnce: 1, mostWaiting: 4 });
  const done: string[] = [];
  const ask = (caller: string) =>
    queue.run(caller, async () => void done.push(caller)).catch(() => void done.push('refused'));
  await Promise.all(['flood', 'flood', 'flood', 'flood', 'flood', 'owner', 'other'].map(ask));
  expect(done.filter((each) => each === 'refused')).toHaveLength(2);
  expect(done.filter((each) => each !== 'refused')).toEqual([
    'flood',
    'flood',
    'owner',
    'other',
    'flood',
  ]);
});
