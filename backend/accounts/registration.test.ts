import { DAY_MS } from '@/domain/venezuelaTime';

import { startService } from '../service';
import type { Service } from '../service';
import { signIn, stranger } from '../testing/people';

let service: Service;
let newcomer: Record<string, unknown>;
const call = (path: string, body: object) => stranger(service)('POST', path, body);

beforeAll(async () => {
  service = await startService({ port: 0 });
  const { data: terms } = await stranger(service)('GET', '/legal/documents/PASSENGER_TERMS');
  newcomer = {
    name: 'Recién Llegada',
    email: 'nueva@example.com',
    phone: '(0424) 555.01.99',
    password: ' con blancos ',
    city: 'Maturín',
    referralCode: '',
    legalConsent: { ...terms, accepted: true },
  };
});
beforeEach(() => service.reset());
afterAll(() => service.stop());

const lastCode = () => service.outbox.at(-1)?.code ?? '';

test('a newcomer registers, confirms with the newest code and is signed in', async () => {
  await call('/auth/register/client', { ...newcomer, name: 'Otro Nombre' });
  await call('/auth/register/client', newcomer);
  const { email } = newcomer;
  const { data } = await call('/auth/register/verify', { email, code: lastCode() });
  expect(data.user).toMatchObject({
    name: 'Recién Llegada',
    role: 'CLIENT',
    capabilities: { driver: false, passenger: true },
  });
  const { data: status } = await stranger(service, data.token)('GET', '/legal/status');
  expect(status).toMatchObject([
    { type: 'PASSENGER_TERMS', accepted: true },
    { type: 'DRIVER_TERMS', accepted: false },
  ]);
  await signIn(service, 'nueva@example.com', ' con blancos ');
});

test('after a lost answer, the same code signs a newcomer in again, but only from the same phone', async () => {
  const { email } = newcomer;
  const key = 'solo-de-este-telefono';
  await call('/auth/register/client', { ...newcomer, key });
  const verify = (more: object) =>
    call('/auth/register/verify', { email, code: lastCode(), ...more });
  await verify({ key });
  const { status, data } = await verify({ key });
  expect(status).toBe(200);
  const again = stranger(service, data.token);
  expect((await again('GET', '/client/security')).data).toMatchObject({ activeSessions: 1 });
  const refused = { status: 400, message: expect.stringMatching(/pudimos.+sesión/) };
  expect(await verify({})).toMatchObject(refused);
  expect(await verify({ key: 'otro' })).toMatchObject(refused);
  await service.clock.advance(6 * 60_000);
  expect(await verify({ key })).toMatchObject(refused);
});

test.each([
  [400, { name: ' a ' }],
  [400, { email: 'sin-arroba' }],
  [400, { phone: '12345' }],
  [400, { phone: '@04145550101' }],
  [400, { password: '12345' }],
  [400, { legalConsent: undefined }],
  [400, { referralCode: 'KELTO123' }],
  [409, { email: 'PASAJERA@example.com' }],
  [409, { phone: '+58 4145550101' }],
  [409, { phone: '+58 0414-5550101' }],
])('registration is refused with %d for %j, and no code goes out', async (status, change) => {
  const answer = await call('/auth/register/client', { ...newcomer, ...change });
  expect(answer.status).toBe(status);
  expect(answer.message).toMatch(/^[A-ZÉ].+\.$/);
  expect(service.outbox).toEqual([]);
});

test('terms that have changed in the meantime must be read again', async () => {
  const legalConsent = { ...(newcomer.legalConsent as object), version: '0.9' };
  const answer = await call('/auth/register/client', { ...newcomer, legalConsent });
  expect(answer.status).toBe(409);
});

test('a code stops working after ten wrong tries, and after half an hour', async () => {
  const { email } = newcomer;
  const verify = (code: string) => call('/auth/register/verify', { email, code });
  await call('/auth/register/client', newcomer);
  const wrong = lastCode() === '000000' ? '000001' : '000000';
  for (let time = 1; time <= 10; time += 1) await verify(wrong);
  expect((await verify(lastCode())).status).toBe(400);

  await call('/auth/register/client', newcomer);
  await service.clock.advance(31 * 60_000);
  expect((await verify(lastCode())).status).toBe(400);
});

test('a code resets a forgotten password once, and every device has to sign in again', async () => {
  const { refreshToken, call: asBefore } = await signIn(service, 'pasajera');
  expect((await call('/auth/forgot-password', { email: 'nadie@example.com' })).status).toBe(200);
  expect(service.outbox).toEqual([]);

  const email = 'pasajera@example.com';
  await call('/auth/forgot-password', { email });
  const reset = { email, code: lastCode(), password: 'otra-clave' };
  expect((await call('/auth/reset-password', reset)).status).toBe(200);
  expect((await asBefore('GET', '/client/profile')).status).toBe(401);
  expect((await call('/auth/refresh', { refreshToken })).status).toBe(403);
  await signIn(service, 'pasajera', 'otra-clave');
});

test('after a lost answer, only the same new password can be sent again, for some minutes', async () => {
  const email = 'pasajera@example.com';
  const shown = async (password: string) =>
    (await call('/auth/reset-password', { email, code: lastCode(), password })).status;
  const replace = async () => {
    await call('/auth/forgot-password', { email });
    expect(await shown('otra-clave')).toBe(200);
  };
  await replace();
  const { call: asNow } = await signIn(service, 'pasajera', 'otra-clave');
  expect(await shown('otra-clave')).toBe(200);
  expect((await asNow('GET', '/client/profile')).status).toBe(200);

  expect(await shown('adivinada')).toBe(400);
  expect(await shown('otra-clave')).toBe(400);
  await replace();
  await service.clock.advance(6 * 60_000);
  expect(await shown('otra-clave')).toBe(400);
});

test('a code that was sent to a former address doesn’t work', async () => {
  const email = 'pasajera@example.com';
  await call('/auth/forgot-password', { email });
  const account = service.world.accounts.find(email)!;
  service.world.accounts.update(account, { email: 'otra@example.com' });
  const reset = { email, code: lastCode(), password: 'otra-clave' };
  expect((await call('/auth/reset-password', reset)).status).toBe(404);
  await signIn(service, 'otra@example.com');
});

test.each(['/client/profile', '/driver/profile'])(
  'changing the e-mail address through %s on an unlocked phone doesn’t take over the account',
  async (path) => {
    const email = 'mixta@example.com';
    const { data: profile } = await (await signIn(service, email)).call('GET', '/client/profile');
    const rename = async (from: string, to: string, password?: string) => {
      const person = await signIn(service, from, password);
      expect((await person.call('PUT', path, { ...profile, email: to })).status).toBe(200);
      return person;
    };
    const mailedFor = async (typed: string) => {
      await call('/auth/forgot-password', { email: typed });
      return service.outbox.at(-1)?.email;
    };
    await rename(email, 'ladron@example.com');
    await service.clock.advance(6 * DAY_MS);
    const thief = await rename('ladron@example.com', 'otro@example.com');
    expect((await call('/auth/register/client', { ...newcomer, email })).status).toBe(409);
    const { data: notices } = await thief.call('GET', '/client/notifications');
    expect(notices[0]).toMatchObject({
      title: 'Tu correo cambió',
      body: expect.stringMatching(email),
    });

    await service.clock.advance(6 * DAY_MS);
    expect([await mailedFor('otro@example.com'), await mailedFor(email)]).toEqual([email, email]);
    const reset = { email: 'otro@example.com', code: lastCode(), password: 'otra-clave' };
    expect((await call('/auth/reset-password', reset)).status).toBe(200);

    // After a week, a change that the owner wanted is final.
    await rename(email, 'nuevo@example.com', 'otra-clave');
    await service.clock.advance(7 * DAY_MS);
    expect(await mailedFor('nuevo@example.com')).toBe('nuevo@example.com');
    expect((await call('/auth/register/client', { ...newcomer, email })).status).toBe(200);
  },
);

test('an e-mail address that somebody only typed into their profile can still be registered', async () => {
  const { email } = newcomer;
  const jealous = await signIn(service, 'pasajera');
  const { data: profile } = await jealous.call('GET', '/client/profile');
  expect((await jealous.call('PUT', '/client/profile', { ...profile, email })).status).toBe(200);
  expect((await call('/auth/register/client', newcomer)).status).toBe(200);
  await signIn(service, String(email));

  const { data } = await call('/auth/register/verify', { email, code: lastCode() });
  expect(data.user).toMatchObject({ name: 'Recién Llegada', email });
  await signIn(service, 'pasajera');
  expect((await call('/auth/register/client', newcomer)).status).toBe(409);
});

test('asking for new codes gives no extra tries, and tries are allowed again later', async () => {
  const { email } = newcomer;
  const tryOut = async (code: string) =>
    (await call('/auth/register/verify', { email, code })).status;
  for (let round = 0; round < 2; round += 1) {
    await call('/auth/register/client', newcomer);
    const wrong = lastCode() === '000000' ? '000001' : '000000';
    for (let attempt = 0; attempt < 5; attempt += 1) expect(await tryOut(wrong)).toBe(400);
  }
  await call('/auth/register/client', newcomer);
  expect(await tryOut(lastCode())).toBe(400);
  await service.clock.advance(16 * 60_000);
  expect(await tryOut(lastCode())).toBe(200);
});
