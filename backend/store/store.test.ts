import { spawn } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { inspect } from 'node:util';

import { Clock } from '../clock';
import { raiseCharge } from '../fares/fareCharges';
import { createRide } from '../rides/rides';
import { portrait } from '../seeds/photos';
import { sampleRide } from '../seeds/sampleRide';
import { startService } from '../service';
import type { Service, ServiceOptions } from '../service';
import { memoryStore } from '../testing/memoryStore';
import { signIn, stranger } from '../testing/people';
import { Journal } from './journal';

const PASSWORD = 'clave-de-todos';

const WISH = {
  routeId: 'trayecto-t-01',
  targetZoneId: 'zona-t-01-ida',
  lat: 9.7612,
  lng: -63.1852,
  seats: 1,
  comfort: 'ANY',
  minutes: 10,
};

const running: Service[] = [];
async function start(options: ServiceOptions) {
  const service = await startService({ port: 0, seedPassword: PASSWORD, ...options });
  running.push(service);
  return service;
}
afterEach(async () => {
  await Promise.all(running.splice(0).map((service) => service.stop()));
});

test('a database server gets demo accounts only if a password was set for them', async () => {
  const database = { url: 'postgres://kelto', folder: '' };
  const accountsOf = ({ world }: Service) => world.accounts.all().map(({ email }) => email);
  const { store } = memoryStore();
  expect(accountsOf(await start({ store, database, seedPassword: undefined }))).toEqual([]);
  const chosen = await start({ store, database });
  expect(accountsOf(chosen)).toContain('pasajera@example.com');
  // Without a password of their own, the demo accounts stay because of their rides, but nobody can
  // sign in to them.
  const after = await start({ store, database, seedPassword: undefined });
  expect(accountsOf(after)).toContain('pasajera@example.com');
  await expect(signIn(after, 'pasajera', PASSWORD)).rejects.toThrow("can't sign in");
});

test('a restart signs nobody out, and keeps new accounts, favourites and photos', async () => {
  const { store } = memoryStore();
  const before = await start({ store });
  const demo = await signIn(before, 'mixta');
  const { data: terms } = await demo.call('GET', '/legal/documents/PASSENGER_TERMS');
  await stranger(before)('POST', '/auth/register/client', {
    name: 'Recién llegada',
    email: 'nueva@example.com',
    phone: '0424 5550199',
    password: 'secreta',
    city: 'Maturín',
    legalConsent: { ...terms, accepted: true },
  });
  const [mail] = before.outbox;
  const { data: fresh } = await stranger(before)('POST', '/auth/register/verify', { ...mail });
  await demo.call('POST', '/client/favorites/routes/trayecto-t-02');
  const { pathname } = new URL((await demo.call('GET', '/auth/me')).data.avatarUrl);
  const photoAt = async ({ url }: Service) => (await fetch(url + pathname)).arrayBuffer();
  const photo = await photoAt(before);

  // At each start, the demo accounts get its password, except one whose owner has chosen another.
  const after = await start({ store, seedPassword: 'otra-clave' });
  for (const { token, refreshToken } of [demo, fresh]) {
    expect((await stranger(after, token)('GET', '/auth/me')).status).toBe(200);
    const renewal = await stranger(after)('POST', '/auth/refresh', { refreshToken });
    expect(renewal.status).toBe(200);
  }
  await signIn(after, 'nueva@example.com', 'secreta');
  const again = await signIn(after, 'mixta', 'otra-clave');
  const { data } = await again.call('GET', '/client/favorites');
  expect(data.favoriteRoutes).toMatchObject([{ code: 'T-02' }]);
  expect(Buffer.from(await photoAt(after)).equals(Buffer.from(photo))).toBe(true);
});

test('a search and a fare charge that expired while the service was down end when it starts', async () => {
  const { store } = memoryStore();
  const before = await start({ store });
  const passenger = await signIn(before, 'pasajera');
  const { id } = createRide(before.world, 'cuenta-pasajera', sampleRide());
  const unit = before.world.units.get('unidad-mixta')!;
  const fare = raiseCharge(before.world, { accountId: 'cuenta-pasajera', unit, cents: 75 });
  await passenger.call('GET', '/client/profile');
  before.clock.stop();

  const clock = new Clock();
  clock.set(Date.now() + 151_000);
  const after = await start({ store, clock });
  while (after.world.rides.get(id)?.status === 'SEARCHING') await pause(5);
  expect(after.world.charges.get(fare.id)?.status).toBe('EXPIRED');
  const { call } = await signIn(after, 'pasajera');
  expect((await call('GET', `/client/ride-requests/${id}`)).data.status).toBe('EXPIRED');
  expect((await call('GET', '/client/notifications')).data).toMatchObject([
    { type: 'RIDE_EXPIRED' },
    { type: 'FARE_CHARGE' },
  ]);
});

test('records from an older version of the service work without the fields that were added later', async () => {
  const { store } = memoryStore();
  const before = await start({ store });
  const { id } = createRide(before.world, 'cuenta-pasajera', sampleRide());
  const { call: drive } = await signIn(before, 'mixta');
  const unit = '/driver/units/unidad-mixta';
  await drive('POST', `${unit}/start`, { routeId: WISH.routeId, lat: 9.7431, lng: -63.1779 });
  await drive('POST', `${unit}/kelto-journey`, { targetZoneId: WISH.targetZoneId });
  await before.stop();

  const later = [
    'confirmation',
    'exclusive',
    'rejected',
    'trustedSamples',
    'requestedRouteId',
    'nearby',
  ];
  const written = JSON.stringify(await store.load(), (key, value) =>
    later.includes(key) ? undefined : value,
  );
  const career = { id: 'unidad-mixta', taken: 3, completed: 3 };
  await store.write([
    ...JSON.parse(written),
    { kind: 'former-career', id: career.id, document: career },
  ]);

  const after = await start({ store });
  const driver = await signIn(after, 'mixta');
  expect((await driver.call('POST', `${unit}/kelto-candidates/${id}/accept`)).status).toBe(200);
  const { data: operation } = await driver.call('GET', `${unit}/operation`);
  expect(operation.keltoMotion.trustedSamples).toBe(0);
  expect((await driver.call('GET', '/driver/finance')).data.averageFareUsd).toEqual(
    expect.any(Number),
  );
  const { call } = await signIn(after, 'pasajera');
  expect((await call('GET', `/client/ride-requests/${id}`)).data).toMatchObject({
    exclusiveRide: false,
    passengerTripConfirmation: {},
  });
  expect((await call('GET', '/client/preferences')).data.preferences.nearby).toBe(true);
});

test('a change that can’t be saved is reported as failed, and the service keeps working', async () => {
  const { store, state } = memoryStore();
  const report = jest.spyOn(console, 'error').mockImplementation();
  jest.spyOn(console, 'info').mockImplementation();
  const service = await start({ store });
  const { call } = await signIn(service, 'pasajera');
  const save = (nearby: boolean) =>
    call('PUT', '/client/preferences', { nearby, alerts: true, quiet: false });

  state.isFull = true;
  expect((await save(false)).status).toBe(503);
  expect((await save(true)).status).toBe(503);
  expect((await call('GET', '/client/preferences')).status).toBe(200);
  expect(report).toHaveBeenCalledTimes(1);
  expect(inspect(report.mock.calls, { depth: 9 })).not.toContain('passwordHash');

  state.isFull = false;
  expect((await save(false)).status).toBe(200);
  const { call: later } = await signIn(await start({ store }), 'pasajera');
  expect((await later('GET', '/client/preferences')).data.preferences.nearby).toBe(false);
  jest.restoreAllMocks();
});

test('without the database, sessions are still renewed, and the service stops only once all is saved', async () => {
  const { store, state } = memoryStore();
  jest.spyOn(console, 'info').mockImplementation();
  const report = jest.spyOn(console, 'error').mockImplementation();
  const service = await start({ store });
  const { call, refreshToken: former } = await signIn(service, 'pasajera');

  state.isFull = true;
  const preferences = { nearby: false, alerts: true, quiet: false };
  expect((await call('PUT', '/client/preferences', preferences)).status).toBe(503);
  const renewal = await stranger(service)('POST', '/auth/refresh', { refreshToken: former });
  const { token, refreshToken } = renewal.data;
  expect((await stranger(service, token)('GET', '/client/preferences')).status).toBe(200);

  // The renewal of the session was never saved, as if the process had been killed.
  const killed = await start({ store: { ...store, write: async () => undefined } });
  expect((await stranger(killed, token)('GET', '/auth/me')).status).toBe(200);
  for (const each of [former, refreshToken]) {
    const again = await stranger(killed)('POST', '/auth/refresh', { refreshToken: each });
    expect(again.status).toBe(200);
  }

  let hasEnded = false;
  const end = service.stop().then(() => (hasEnded = true));
  await pause(1500);
  expect(hasEnded).toBe(false);
  expect(report).toHaveBeenLastCalledWith(expect.stringMatching(/waiting for the database: [1-9]/));
  state.isFull = false;
  await end;
  const { call: later } = await signIn(await start({ store }), 'pasajera');
  expect((await later('GET', '/client/preferences')).data.preferences.nearby).toBe(false);
  jest.restoreAllMocks();
});

test('a record that the store refuses makes only its own call fail', async () => {
  const { store, state } = memoryStore();
  const report = jest.spyOn(console, 'error').mockImplementation();
  const service = await start({ store });
  const people = [await signIn(service, 'pasajera'), await signIn(service, 'mixta')];
  const save = (nearby: boolean) => {
    const preferences = { nearby, alerts: true, quiet: false };
    return Promise.all(people.map(({ call }) => call('PUT', '/client/preferences', preferences)));
  };
  const kept = async () => {
    const { world } = await start({ store });
    const ids = ['cuenta-pasajera', 'cuenta-mixta'];
    return ids.map((id) => world.accounts.get(id)?.preferences.nearby);
  };
  await save(true);

  state.refusedId = 'cuenta-pasajera';
  for (const _ of 'twice') {
    expect((await save(false)).map(({ status }) => status)).toEqual([503, 200]);
  }
  expect(report).toHaveBeenCalledTimes(1);
  expect(await kept()).toEqual([true, false]);

  state.refusedId = '';
  expect((await save(false)).map(({ status }) => status)).toEqual([200, 200]);
  expect(await kept()).toEqual([false, false]);
  jest.restoreAllMocks();
});

test('the last of several changes to a record is saved, even if it came during a failed write', async () => {
  jest.spyOn(console, 'error').mockImplementation();
  jest.spyOn(console, 'info').mockImplementation();
  const { store, state } = memoryStore();
  const journal = await Journal.open({
    ...store,
    write: (changes) => pause(5).then(() => store.write(changes)),
  });
  const change = (step: string) => journal.note('ride', 'viaje', { step });
  const written = async () => (await store.load()).map(({ document }) => document);
  change('asked');
  change('matched');
  await journal.saved();
  expect(await written()).toEqual([{ step: 'matched' }]);

  state.isFull = true;
  change('aboard');
  const failing = journal.saved();
  await pause(1);
  change('over');
  await expect(failing).rejects.toThrow('No space left');
  state.isFull = false;
  await journal.saved();
  expect(await written()).toEqual([{ step: 'over' }]);
  await journal.close();
  jest.restoreAllMocks();
});

test('a call that only reads writes nothing', async () => {
  const { store, state } = memoryStore();
  const { call } = await signIn(await start({ store }), 'pasajera');
  const writes = state.writes;
  await call('GET', '/client/profile');
  expect(state.writes).toBe(writes);
});

test('whatever a call has confirmed is still there after the process was killed', async () => {
  const folder = mkdtempSync(path.join(tmpdir(), 'kelto-'));
  const launch = async () => {
    const env = { ...process.env, PORT: '0', SEED_PASSWORD: PASSWORD, DATA_FOLDER: folder };
    const child = spawn(process.execPath, ['--import', 'tsx', 'backend/main.ts'], { env });
    let output = '';
    const url = await new Promise<string>((resolve, reject) => {
      const read = (text: Buffer) => {
        output += text;
        const address = /http:\S+/.exec(output)?.[0];
        if (address) resolve(address);
      };
      child.stdout.on('data', read);
      child.stderr.on('data', read);
      child.on('exit', () => reject(new Error(output)));
    });
    const ended = new Promise((resolve) => void child.on('exit', resolve));
    const service = { apiUrl: url, seeds: { password: PASSWORD } } as Service;
    return { service, kill: () => child.kill('SIGKILL') && ended };
  };

  const before = await launch();
  const { call, token } = await signIn(before.service, 'mixta');
  const route = { routeId: 'trayecto-t-01', lat: 9.7431, lng: -63.1779 };
  const { data: day } = await call('POST', '/driver/units/unidad-mixta/start', route);
  const wanted = { purpose: 'WALLET', amountUsd: 5 };
  // A text that PostgreSQL can't store must not keep the rest from being written.
  const cut = { category: 'OTHER', subject: 'Una parada', message: 'Gracias por todo \0 \ud83d' };
  expect((await call('POST', '/client/support/tickets', cut)).status).toBe(200);
  const { data: order } = await call('POST', '/client/recharge-orders', wanted);
  const { type: mimeType, bytes } = portrait([0, 0, 0], [255, 255, 255]);
  const photo = { imageBase64: bytes.toString('base64'), mimeType };
  expect((await call('POST', '/client/profile/avatar', photo)).status).toBe(200);
  // Deleting a record must not delete one of another kind with the same id.
  const guest = await signIn(before.service, 'pasajera');
  await guest.call('POST', '/client/kelto/next-interest', WISH);
  await guest.call('DELETE', '/client/kelto/next-interest');
  await guest.call('POST', '/client/security/revoke-sessions');
  await before.kill();

  const after = await launch();
  const { refreshToken } = guest;
  const renewal = await stranger(after.service)('POST', '/auth/refresh', { refreshToken });
  expect(renewal.status).toBe(403);
  const { call: back } = await signIn(after.service, 'pasajera');
  expect((await back('GET', '/client/kelto/next-interest')).data).toBe('');
  const { data } = await stranger(after.service, token)('GET', '/driver/me');
  expect(data.units[0]).toMatchObject({ status: 'ACTIVE', activeSession: { id: day.session.id } });
  const again = await stranger(after.service, token)('POST', '/client/recharge-orders', wanted);
  expect(again.data).toEqual(order);
  const { data: me } = await stranger(after.service, token)('GET', '/auth/me');
  const kept = await (await fetch(me.avatarUrl)).arrayBuffer();
  expect(Buffer.from(kept).equals(bytes)).toBe(true);
  await after.kill();
  rmSync(folder, { recursive: true });
}, 180_000);
