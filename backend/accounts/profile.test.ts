import { startService } from '../service';
import type { Service } from '../service';
import { signIn } from '../testing/people';
import type { Person } from '../testing/people';
import { startUnit, stopUnit } from '../units/units';
import { newAccount } from './account';

let service: Service;
let person: Person;
beforeAll(async () => {
  service = await startService({ port: 0 });
  person = await signIn(service, 'mixta');
});
beforeEach(() => service.reset());
afterAll(() => service.stop());

const edit = async (changes: object) => {
  const { data: profile } = await person.call('GET', '/client/profile');
  return person.call('PUT', '/client/profile', { ...profile, ...changes });
};

test('an edited profile shows everywhere at once', async () => {
  const changes = { name: ' Nombre Nuevo ', birthDate: '1990-02-28T00:00:00.000Z' };
  const { data } = await edit(changes);
  expect(data).toMatchObject({ name: 'Nombre Nuevo', birthDate: '1990-02-28' });
  expect(data).not.toHaveProperty('role');
  expect(data.avatarUrl).toContain('/uploads/');
  expect((await person.call('GET', '/auth/me')).data.name).toBe('Nombre Nuevo');
  expect((await person.call('GET', '/driver/me')).data.user.name).toBe('Nombre Nuevo');
});

test('both modes have the same emergency contact, whichever changes or clears it', async () => {
  const contacts = async () => [
    (await person.call('GET', '/client/profile')).data.emergencyPhone,
    (await person.call('GET', '/driver/me')).data.emergencyPhone,
  ];
  await edit({ emergencyPhone: '0412-1111111' });
  expect(await contacts()).toEqual(['0412-1111111', '0412-1111111']);
  const { data: driver } = await person.call('GET', '/driver/me');
  const editAsDriver = (emergencyPhone: string) =>
    person.call('PUT', '/driver/profile', { ...driver, ...driver.user, emergencyPhone });
  await editAsDriver('0424-2222222');
  expect(await contacts()).toEqual(['0424-2222222', '0424-2222222']);
  await edit({ emergencyPhone: '' });
  expect(await contacts()).toEqual(['', '']);
});

test.each([
  ['', 'B', 'B', 'B'],
  ['A', '', 'A', 'A'],
  ['A', 'B', 'A', 'B'],
])(
  'no emergency contact of an older account is lost: "%s" and, as a driver, "%s"',
  async (asPassenger, asDriver, ...expected) => {
    const { accounts } = service.world;
    const kept = accounts.get('cuenta-mixta')!;
    const driver = { ...kept.driver!, emergencyPhone: asDriver };
    accounts.update(kept, newAccount({ ...kept, emergencyPhone: asPassenger, driver }));
    await edit({ city: 'Caripe' });
    expect([kept.emergencyPhone, kept.driver?.emergencyPhone]).toEqual(expected);
  },
);

test.each([
  [400, { birthDate: '1990-02-30T00:00:00.000Z' }],
  [400, { birthDate: 'ayer' }],
  [400, { name: 'X' }],
  [409, { email: 'pasajera@example.com' }],
  [409, { phone: '+58 414-5550101' }],
])('an edit is refused with %d for %j, and nothing changes', async (status, changes) => {
  const before = await person.call('GET', '/client/profile');
  expect((await edit({ city: 'Caripe', ...changes })).status).toBe(status);
  expect(await person.call('GET', '/client/profile')).toEqual(before);
});

test('a driver can’t take an e-mail address that belongs to somebody else', async () => {
  const { data: driver } = await person.call('GET', '/driver/me');
  const { name, phone } = driver.user;
  const contacts = { name, phone, emergencyPhone: '', city: 'Caripe', address: '' };
  const email = 'pasajera@example.com';
  expect((await person.call('PUT', '/driver/profile', { ...contacts, email })).status).toBe(409);
  expect((await person.call('GET', '/driver/me')).data).toEqual(driver);
});

test('somebody who has long shared a phone with another account can still edit other fields', async () => {
  const { accounts } = service.world;
  const phone = '+58 0414-5550101';
  accounts.update(accounts.get('cuenta-mixta')!, { phone });
  expect((await edit({ city: 'Caripe' })).data).toMatchObject({ city: 'Caripe', phone });
});

test('a profile can be changed only 30 times an hour', async () => {
  const statuses: number[] = [];
  for (let last = 10; last <= 40; last += 1) {
    statuses.push((await edit({ phone: `0414-70000${last}` })).status);
  }
  expect(statuses).toEqual([...Array(30).fill(200), 409]);
  // Nobody has to wait longer if the machine's clock is set back.
  service.clock.set(service.clock.now() - 60_000);
  expect((await edit({ phone: '0414-7000050' })).status).toBe(200);
});

test('nobody can try out phone after phone to find out which ones have an account', async () => {
  const taken = { phone: '0414-5550101' };
  for (let time = 0; time < 30; time += 1) expect((await edit(taken)).message).toMatch('teléfono');
  expect(await edit(taken)).toEqual(await edit({ phone: '0414-7000000' }));
});

test('passenger and driver have separate photos, and the address of an old photo stops working', async () => {
  const { data: driver } = await person.call('GET', '/driver/me');
  const png = Buffer.from(await (await fetch(driver.avatarUrl)).arrayBuffer());
  const upload = { imageBase64: png.toString('base64'), mimeType: 'image/png' };

  const { data } = await person.call('POST', '/driver/profile/photo', upload);
  expect((await person.call('GET', '/driver/me')).data).toMatchObject({
    avatarUrl: data.avatarUrl,
    updatedAt: driver.updatedAt,
  });
  const head = await fetch(`${data.avatarUrl}?v=1`, { method: 'HEAD' });
  expect([head.status, head.headers.get('content-type')]).toEqual([200, 'image/png']);
  expect((await fetch(driver.avatarUrl)).status).toBe(404);

  // Passengers who are waiting for the vehicle look for that face.
  const unit = service.world.units.get('unidad-mixta')!;
  startUnit(service.world, unit, 'trayecto-t-01', { lat: 9.75, lng: -63.18 });
  expect((await person.call('DELETE', '/driver/profile/photo')).status).toBe(409);
  stopUnit(service.world, unit);
  await person.call('DELETE', '/driver/profile/photo');
  expect((await person.call('GET', '/driver/me')).data.user.avatarUrl).toBeNull();
  expect((await person.call('GET', '/auth/me')).data.avatarUrl).toContain('/uploads/');

  const wrong = { ...upload, mimeType: 'image/jpeg' };
  expect((await person.call('POST', '/client/profile/avatar', wrong)).status).toBe(400);
});

test('a favourite is saved only once, and only as its own kind', async () => {
  const { call } = person;
  const units = '/client/favorites/units/unidad-conductor-1';
  await call('POST', units);
  await call('POST', units);
  await call('POST', '/client/favorites/routes/trayecto-t-03');
  expect((await call('POST', '/client/favorites/routes/unidad-mixta')).status).toBe(404);
  expect((await call('GET', '/client/favorites')).data).toEqual({
    favoriteUnits: [{ id: 'unidad-conductor-1', code: 'K-202', plate: 'AD789KE' }],
    favoriteRoutes: [{ id: 'trayecto-t-03', code: 'T-03', name: 'Boquerón → Las Cocuizas' }],
  });
  await call('DELETE', units);
  expect((await call('DELETE', units)).status).toBe(200);
  expect((await call('GET', '/client/favorites')).data.favoriteUnits).toEqual([]);
});

test('a chat is linked with a code, and can be unlinked even before the code has arrived', async () => {
  const { call } = person;
  const choices = { rideAlerts: true, driverAlerts: false };
  const link = async () => (await call('GET', '/whatsapp/link')).data;
  const none = { linked: false, rideAlerts: false, driverAlerts: false };
  expect((await call('POST', '/whatsapp/link/code', none)).status).toBe(400);
  expect((await call('POST', '/whatsapp/link/code', choices)).data.code).toMatch(/^\d{6}$/);
  expect(await link()).toEqual(none);
  await call('DELETE', '/whatsapp/link');
  await service.clock.advance(21_000);
  expect(await link()).toEqual(none);

  await call('POST', '/whatsapp/link/code', choices);
  await service.clock.advance(21_000);
  expect(await link()).toEqual({ linked: true, ...choices });
  await call('DELETE', '/whatsapp/link');
  expect(await link()).toEqual(none);
});
