import { DAY_MS } from '@/domain/venezuelaTime';

import { cancelByPassenger, createRide, matchRide } from '../rides/rides';
import { sampleRide } from '../seeds/sampleRide';
import { startService } from '../service';
import type { Service } from '../service';
import { memoryStore } from '../testing/memoryStore';
import { signIn } from '../testing/people';
import type { Person } from '../testing/people';

let service: Service;
beforeAll(async () => {
  service = await startService({ port: 0, sim: true, simVehicles: 0, devLevers: true });
});
beforeEach(() => service.reset());
afterAll(() => service.stop());

const decide = (email: string, status: string, { url } = service) =>
  fetch(`${url}/dev/applications`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ email, status }),
  });

test('an approval creates the driver with photo and unit at once, and only once', async () => {
  const applicant = await signIn(service, 'postulante');
  const me = async () => (await applicant.call('GET', '/auth/me')).data;
  expect(await me()).toMatchObject({
    capabilities: { driver: false },
    driverApplication: { approved: false, status: 'CHANGES_REQUIRED' },
  });

  await decide('postulante@example.com', 'APPROVED');
  expect(await me()).toMatchObject({
    capabilities: { driver: true, passenger: true },
    driverApplication: { approved: true, status: 'APPROVED' },
  });
  await applicant.call('DELETE', '/client/profile/avatar');
  const { data } = await applicant.call('GET', '/driver/me');
  expect(data.units).toMatchObject([{ status: 'OFFLINE', plate: 'AF345KE', route: null }]);
  expect((await fetch(data.avatarUrl)).status).toBe(200);

  expect((await decide('postulante@example.com', 'REJECTED')).status).toBe(409);
  expect((await decide('pasajera@example.com', 'APPROVED')).status).toBe(409);
});

test('passengers see the application’s photo of the vehicle from the front, until its driver leaves', async () => {
  const { world } = service;
  const applicant = await signIn(service, 'postulante');
  const { application } = world.accounts.get('cuenta-postulante')!;
  const { VEHICLE_FRONT, ...others } = application!.documents;
  await decide('postulante@example.com', 'APPROVED');
  const passenger = await signIn(service, 'pasajera');
  const shown = async (unitId: string) => {
    const ride = createRide(world, 'cuenta-pasajera', sampleRide());
    matchRide(world, ride, world.units.get(unitId)!);
    const path = `/client/ride-requests/${ride.id}`;
    const { data } = await passenger.call('GET', path);
    for (const photo of Object.values(others)) expect(JSON.stringify(data)).not.toContain(photo);
    cancelByPassenger(world, ride);
    return { path, photo: data.matchedJourney.unit.vehiclePhotoUrl };
  };
  const { path, photo } = await shown('unidad-cuenta-postulante');
  expect(photo).toContain(VEHICLE_FRONT);
  expect((await fetch(photo)).status).toBe(200);
  for (const file of Object.values(others)) {
    expect((await fetch(photo.replace(VEHICLE_FRONT, file))).status).toBe(404);
  }
  // This unit wasn't created from its driver's application.
  expect((await shown('unidad-mixta')).photo).toBeNull();

  const { password } = service.seeds;
  const leaving = { password, confirmation: 'ELIMINAR' };
  expect((await applicant.call('DELETE', '/client/account', leaving)).status).toBe(200);
  expect((await fetch(photo)).status).toBe(404);
  const { data } = await passenger.call('GET', path);
  expect(data.matchedJourney.unit.vehiclePhotoUrl).toBeNull();
});

test('the address of a document ends after two days, and works only as it was given', async () => {
  const addressNow = async (): Promise<string> =>
    (await read(await signIn(service, 'postulante'))).application.documents.LICENSE_FRONT;
  const statusOf = async (address: string) => (await fetch(address)).status;
  const former = await addressNow();
  expect(await addressNow()).toBe(former);
  expect(await statusOf(former)).toBe(200);
  await service.clock.advance(2 * DAY_MS);
  const address = await addressNow();
  expect(await statusOf(address)).toBe(200);

  const { origin, pathname, searchParams } = new URL(address);
  const until = `until=${searchParams.get('until')}`;
  const other =
    service.world.accounts.get('cuenta-postulante')!.application!.documents.VEHICLE_BACK!;
  for (const refused of [
    former,
    former.replace(/until=\d+/, until),
    address.replace(pathname, `/api/v1/uploads/${other}`),
    origin + pathname,
    `${origin}${pathname}?${until}&seal=${'ñ'.repeat(900)}`,
    `${origin}${pathname.replace('uploads', 'client/profile/avatar-file')}`,
  ]) {
    expect([refused, await statusOf(refused)]).toEqual([refused, 404]);
  }
});

/** The largest photo that the form allows. */
const JPEG = {
  imageBase64: Buffer.from('ffd8ffc0001108028001e0'.padEnd(416_000, '0'), 'hex').toString('base64'),
  mimeType: 'image/jpeg',
};
const KINDS = ['LICENSE_FRONT', 'LICENSE_BACK', 'VEHICLE_FRONT', 'VEHICLE_SIDE', 'VEHICLE_BACK'];

async function form(person: Person, changes: object = {}) {
  const { version, sha256 } = (await person.call('GET', '/legal/documents/DRIVER_TERMS')).data;
  return {
    legalConsent: { type: 'DRIVER_TERMS', version, sha256, accepted: true },
    personal: {
      documentId: ' V-12345678 ',
      birthDate: '1990-02-28',
      state: 'Monagas',
      city: 'Maturín',
      address: 'Calle 5, casa 12',
    },
    license: { type: '4ta', expiresAt: '2031-01-31' },
    vehicle: {
      make: 'Ford',
      model: 'Fiesta',
      year: 2010,
      color: 'Rojo',
      plate: 'ab123cd',
      capacity: 4,
      hasAirConditioning: false,
    },
    payout: { bankCode: '0134', phone: '0414-5550101', documentId: 'V-1', holderName: 'Pasajera' },
    documents: Object.fromEntries([...KINDS, 'VEHICLE_PLATE'].map((kind) => [kind, JPEG])),
    ...changes,
  };
}
const read = async (person: Person) => (await person.call('GET', '/driver/application')).data;

test('an applicant is reviewed and approved, and can then drive and be paid', async () => {
  const { clock } = service;
  const person = await signIn(service, 'pasajera');
  expect(await read(person)).toMatchObject({ status: 'NOT_STARTED', canResubmit: false });
  expect(await read(person)).not.toHaveProperty('application');
  await person.call('POST', '/client/profile/avatar', JPEG);

  // The first answer was lost. Sending the application again changes nothing, and doesn't delay the
  // review.
  const body = await form(person);
  expect((await person.call('POST', '/driver/application', body)).status).toBe(200);
  await clock.advance(15_000);
  expect((await person.call('POST', '/driver/application', body)).status).toBe(200);
  const sent = await read(person);
  expect(sent).toMatchObject({
    status: 'SUBMITTED',
    application: {
      personalData: { documentId: 'V-12345678', emergencyPhone: '' },
      vehicleData: { plate: 'AB123CD' },
    },
  });
  // The application keeps its copy of the account's photo.
  await person.call('DELETE', '/client/profile/avatar');
  const { documents } = sent.application;
  expect(Object.keys(documents)).toHaveLength(7);
  expect((await fetch(documents.PROFILE_PHOTO)).status).toBe(200);

  await clock.advance(6000);
  expect((await read(person)).status).toBe('UNDER_REVIEW');
  await clock.advance(20_000);
  expect(await read(person)).toMatchObject({ status: 'APPROVED', approved: true });
  const { data: driver } = await person.call('GET', '/driver/me');
  expect(driver).toMatchObject({ documentId: 'V-12345678', units: [{ plate: 'AB123CD' }] });
  expect((await person.call('GET', '/driver/finance')).data.payout.complete).toBe(true);
  const again = await person.call('POST', '/driver/application', body);
  expect(again).toMatchObject({
    status: 409,
    message: expect.stringContaining('ya tiene habilitada la modalidad conductor'),
  });
});

test('a correction keeps the photos that aren’t sent again, and is reviewed again', async () => {
  const person = await signIn(service, 'postulante');
  const before = await read(person);
  expect(before).toMatchObject({ canResubmit: true, application: { allowResubmit: true } });
  const body = await form(person, { documents: { LICENSE_FRONT: JPEG } });
  expect((await person.call('PATCH', '/driver/application', body)).status).toBe(200);
  const { application } = await read(person);
  expect(application).toMatchObject({ reviewComment: '', changesRequested: [] });
  expect(application.documents.LICENSE_BACK).toBe(before.application.documents.LICENSE_BACK);
  expect((await fetch(before.application.documents.LICENSE_FRONT)).status).toBe(404);

  // After a decision by hand, the simulated review stops.
  await decide('postulante@example.com', 'UNDER_REVIEW');
  await service.clock.advance(120_000);
  expect((await read(person)).status).toBe('UNDER_REVIEW');
});

test('the emergency contact in an application is the passenger’s, who can still remove it', async () => {
  const person = await signIn(service, 'postulante');
  const body = await form(person);
  const personal = { ...body.personal, emergencyPhone: ' 0412-1111111 ' };
  await person.call('PATCH', '/driver/application', { ...body, personal });
  const { data: profile } = await person.call('GET', '/client/profile');
  expect(profile.emergencyPhone).toBe('0412-1111111');
  await person.call('PUT', '/client/profile', { ...profile, emergencyPhone: '' });
  await decide('postulante@example.com', 'APPROVED');
  expect((await person.call('GET', '/driver/me')).data.emergencyPhone).toBe('');
  expect((await person.call('GET', '/client/profile')).data.emergencyPhone).toBe('');
});

test.each([
  [
    'terms that are no longer in force',
    { legalConsent: { type: 'DRIVER_TERMS', version: '0.9', sha256: 'x', accepted: true } },
    428,
  ],
  ['no terms at all', { legalConsent: undefined }, 428],
  ['a bank that doesn’t exist', { payout: { bankCode: '9999' } }, 400],
  ['a grade that doesn’t exist', { license: { type: '1ra', expiresAt: '2031-01-31' } }, 400],
  ['a day that doesn’t exist', { license: { type: '3ra', expiresAt: '2031-02-30' } }, 400],
  ['a broken photo', { documents: { LICENSE_BACK: { ...JPEG, imageBase64: 'AAAA' } } }, 400],
])('an application with %s is refused', async (_, changes, status) => {
  const person = await signIn(service, 'pasajera');
  const answer = await person.call('POST', '/driver/application', await form(person, changes));
  expect(answer.status).toBe(status);
  expect((await read(person)).status).toBe('NOT_STARTED');
});

test('a driver who owes money can’t start again with another account', async () => {
  const { world } = service;
  const person = await signIn(service, 'pasajera');
  const { documentId } = world.accounts.get('cuenta-mixta')!.driver!;
  const personal = { ...(await form(person)).personal, documentId: documentId.replace('-', ' 0') };
  const body = await form(person, { personal });
  const debt = -world.ledger.balance('driver/cuenta-mixta');
  expect(debt).toBeGreaterThan(0);
  expect(await person.call('POST', '/driver/application', body)).toMatchObject({
    status: 409,
    message: expect.stringContaining('deuda'),
  });
  world.ledger.move('debt/x', 'bank', 'driver/cuenta-mixta', debt);
  expect((await person.call('POST', '/driver/application', body)).status).toBe(200);
});

test('a review continues after a restart, and waits until the applicant’s photo can be read', async () => {
  const { store } = memoryStore();
  const options = { port: 0, sim: true, simVehicles: 0, seedPassword: 'clave', store };
  const first = await startService(options);
  const person = await signIn(first, 'pasajera');
  await person.call('POST', '/client/profile/avatar', JPEG);
  await person.call('POST', '/driver/application', await form(person));
  await first.stop();
  const picture = jest.fn(store.picture).mockRejectedValueOnce(new Error('away'));
  const second = await startService({ ...options, store: { ...store, picture } });
  const again = await signIn(second, 'pasajera');
  await second.clock.advance(41_000);
  expect((await read(again)).status).toBe('UNDER_REVIEW');
  await second.clock.advance(21_000);
  expect((await read(again)).status).toBe('APPROVED');
  expect((await again.call('GET', '/driver/me')).data.avatarUrl).toContain('/uploads/');
  await second.stop();
});

test('an approval doesn’t replace another decision that was made while the photo was being read', async () => {
  const { store } = memoryStore();
  let letRead = () => {};
  const mayRead = new Promise<void>((resolve) => (letRead = resolve));
  const picture = jest.fn((id: string) => mayRead.then(() => store.picture(id)));
  const town = await startService({ port: 0, devLevers: true, store: { ...store, picture } });
  const person = await signIn(town, 'postulante');
  const approval = decide('postulante@example.com', 'APPROVED', town);
  while (picture.mock.calls.length === 0) await new Promise(setImmediate);
  expect((await decide('postulante@example.com', 'REJECTED', town)).status).toBe(200);
  letRead();
  expect((await approval).status).toBe(409);
  expect(await read(person)).toMatchObject({ status: 'REJECTED', approved: false });
  await town.stop();
});
