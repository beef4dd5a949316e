import { startService } from '../service';
import type { Service } from '../service';
import { Journal } from '../store/journal';
import { signIn, stranger } from '../testing/people';
import { Sessions } from './sessions';

let service: Service;
beforeAll(async () => {
  service = await startService({ port: 0 });
});
afterAll(() => service.stop());

const renew = (refreshToken: string, at = service) =>
  stranger(at)('POST', '/auth/refresh', { refreshToken });

test.each([
  ['pasajera@example.com', 200],
  [' Pasajera@Example.COM ', 200],
  ['0414-5550101', 200],
  ['+58 414 555 01 01', 200],
  ['nadie@example.com', 401],
  ['', 401],
])('signing in as "%s" returns %d', async (emailOrPhone, status) => {
  const { password } = service.seeds;
  const answer = await stranger(service)('POST', '/auth/login', { emailOrPhone, password });
  expect(answer.status).toBe(status);
});

test('a wrong password and an unknown account get the same answer', async () => {
  const login = (emailOrPhone: string) =>
    stranger(service)('POST', '/auth/login', { emailOrPhone, password: 'equivocada' });
  expect(await login('pasajera@example.com')).toEqual(await login('nadie@example.com'));
});

test.each([
  ['sinfoto@example.com', 200],
  ['nadie@example.com', 401],
])(
  'after five wrong passwords for %s, the next try has to wait, but still counts',
  async (name, status) => {
    const { clock, seeds } = service;
    const login = (emailOrPhone: string, password = seeds.password) =>
      stranger(service)('POST', '/auth/login', { emailOrPhone, password });
    for (const _ of 'wrong') expect((await login(name, 'x')).status).toBe(401);
    let isAnswered = false;
    const late = login(` ${name.toUpperCase()}`).finally(() => (isAnswered = true));
    expect((await login('conductor@example.com')).status).toBe(200);
    expect(isAnswered).toBe(false);
    await clock.advance(5000);
    expect((await late).status).toBe(status);
  },
);

test('an access token expires on time, and the refresh token gets a new one', async () => {
  const { call, refreshToken } = await signIn(service, 'pasajera');
  await service.clock.advance(15 * 60_000 + 1000);
  expect((await call('GET', '/auth/me')).status).toBe(401);

  const { data } = await renew(refreshToken);
  expect((await stranger(service, data.token)('GET', '/auth/me')).status).toBe(200);
});

test('app and background task may renew at the same moment, and later only the newest token works', async () => {
  const { refreshToken } = await signIn(service, 'pasajera');
  const [one, two] = await Promise.all([renew(refreshToken), renew(refreshToken)]);
  expect(one.data.refreshToken).toBe(two.data.refreshToken);

  const third = await renew(one.data.refreshToken);
  expect((await renew(refreshToken)).data.refreshToken).toBe(third.data.refreshToken);

  await service.clock.advance(61_000);
  expect((await renew(refreshToken)).status).toBe(401);
  expect((await renew(third.data.refreshToken)).status).toBe(200);
});

test('a phone stays signed in even if the answer to its renewal was lost', async () => {
  const { refreshToken } = await signIn(service, 'conductor');
  await renew(refreshToken);
  await service.clock.advance(20 * 60_000);
  const { data } = await renew(refreshToken);
  expect((await stranger(service, data.token)('GET', '/auth/me')).status).toBe(200);

  await service.clock.advance(61_000);
  expect((await renew(refreshToken)).status).toBe(401);
});

test.each(['logout', 'password', 'revoke', 'age'])('a session ends with: %s', async (end) => {
  const { call, refreshToken } = await signIn(service, 'conductor');
  const { password } = service.seeds;
  if (end === 'logout') await stranger(service)('POST', '/auth/logout', { refreshToken });
  if (end === 'revoke') await call('POST', '/client/security/revoke-sessions');
  if (end === 'age') await service.clock.advance(31 * 86_400_000);
  if (end === 'password') {
    const change = (currentPassword: string) =>
      call('PUT', '/client/security/password', { currentPassword, newPassword: password });
    expect((await change('equivocada')).status).toBe(422);
    expect((await renew(refreshToken)).status).toBe(200);
    await change(password);
  }
  expect((await renew(refreshToken)).status).toBe(403);
});

test('an account has at most 100 sessions, and a driver at work is never signed out for a new one', () => {
  const { clock } = service;
  const journal = Journal.forNothing();
  const atWork = new Set<string>();
  const isAtWork = ({ id }: { id: string }) => atWork.has(id);
  const gone: string[] = [];
  const onGone = (id: string) => gone.push(id);
  const options = { clock, journal, secret: 'x', accessTokenSeconds: 900, isAtWork, onGone };
  const sessions = new Sessions(options);
  const silent = sessions.begin('ana');
  const driving = sessions.begin('ana');
  const drivingId = sessions.find(driving.refreshToken)?.id ?? '';
  atWork.add(drivingId);
  for (let count = 0; count < 150; count += 1) {
    clock.set(clock.now() + 1000);
    sessions.renew(sessions.begin('ana').refreshToken);
  }
  expect(sessions.of('ana')).toHaveLength(100);
  expect(sessions.verify(driving.token)).toBeDefined();
  expect(sessions.verify(silent.token)).toBeUndefined();
  sessions.end(...sessions.of('ana'));
  expect(gone).toHaveLength(151);
  expect(gone).not.toContain(drivingId);
});

test('the service forgets when it heard from a session that has ended', async () => {
  const { call, token, refreshToken } = await signIn(service, 'pasajera');
  await call('GET', '/client/security');
  const { sid } = JSON.parse(String(Buffer.from(token.split('.')[1] ?? '', 'base64url')));
  const { presence } = service.world;
  expect(presence.heardAt(sid)).not.toBeNull();
  await stranger(service)('POST', '/auth/logout', { refreshToken });
  expect(presence.heardAt(sid)).toBeNull();
});

test('a forged refresh token is refused', async () => {
  const { refreshToken } = await signIn(service, 'pasajera');
  const [id, , seal] = refreshToken.split('.');
  for (const forged of ['', 'x', `${id}.7.${seal}`, `${id}.0.`]) {
    expect((await renew(forged)).status).toBe(403);
  }
});
