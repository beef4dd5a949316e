/*
 * Checks the form's path from known data to a request: filling it, validating each step, building
 * the submission and shrinking photos. The cases start from one complete form and one set of
 * photos, and change only what they are about, so a message can be traced to that change. The date
 * is fixed, which keeps the age and expiry limits stable. Photo sizes come from the simulated
 * pictures module, so no real image is needed.
 */
import { picturesControls } from '@/device/pictures/index.simulated';

import type { KnownApplication } from '../knownApplication';
import type { Photos } from './documents';
import { type DriverApplicationForm, filledForm, isCityTyped, seatsOf, stepProblem } from './form';
import { knownPhotos, newPhotos, smallPhoto } from './photos';
import { submissionOf } from './submission';

/**
 * Lets a test name only the parts it needs. The cast switches off type checking, so a misspelt
 * property would simply count as unknown data.
 */
const known = (parts: object) => parts as KnownApplication;
const user = { name: 'Ana Pérez', email: 'ana@example.com', phone: '0414 1112233' };

/**
 * With the default empty base64 text, this is a photo that the service already has. It satisfies a
 * step's rules, which only look for its presence, but is not sent again.
 */
const photo = (previewUri = 'file:///p.jpg', imageBase64 = '') =>
  ({ previewUri, imageBase64, mimeType: 'image/jpeg' }) as const;
/**
 * The profile photo is left out on purpose, so the first step passes only if the account has one.
 */
const PHOTOS: Photos = {
  LICENSE_FRONT: photo(),
  LICENSE_BACK: photo(),
  VEHICLE_FRONT: photo(),
  VEHICLE_SIDE: photo(),
  VEHICLE_BACK: photo(),
  VEHICLE_PLATE: photo(),
};
/**
 * Passes the rules of every step. The licence grade and the seats come from the defaults of
 * `filledForm`, and the plate has small letters and a trailing space to show that the submission
 * tidies it.
 */
const FORM: DriverApplicationForm = {
  ...filledForm({}, user),
  documentId: 'V-12345678',
  birthDate: '1990-05-01',
  state: 'Monagas',
  city: 'Maturín',
  address: 'Las Cocuizas, calle 3',
  licenseExpiresAt: '2030-01-01',
  make: 'Toyota',
  model: 'Corolla',
  year: '2015',
  color: 'Blanco',
  plate: 'abc123 ',
  airConditioning: 'NO',
  bankCode: '0102',
};
/**
 * Months count from 0, so this is 17 December 2026 in local time. The hour shows that someone who
 * turns 18 today is accepted, although the day isn't over.
 */
const NOW = new Date(2026, 11, 17, 9, 30);

// The pairs sit on both sides of a limit: born on 2008-12-17 is exactly 18 years before, one day
// later is too young. A licence that expires today still counts. Where two fields are wrong, the
// earlier rule speaks: " V-1 " has three characters once trimmed, fewer than the five required, so
// the missing state isn't mentioned yet.
test.each<[number, Partial<DriverApplicationForm>, string]>([
  [0, {}, ''],
  [0, { birthDate: '2008-12-17' }, ''],
  [0, { birthDate: '2008-12-18' }, 'Debes tener al menos 18 años para postularte como conductor.'],
  [0, { birthDate: '30/02/1990' }, 'Elige tu fecha de nacimiento en el calendario.'],
  [0, { state: '' }, 'Selecciona un estado de la lista.'],
  [0, { documentId: ' V-1 ', state: '' }, 'Ingresa tu documento de identidad.'],
  [1, { licenseExpiresAt: '2026-12-17' }, ''],
  [1, { licenseExpiresAt: '2026-12-16' }, 'La licencia debe estar vigente.'],
  [2, { year: '1980' }, ''],
  [2, { year: '1979' }, 'Indica un año válido.'],
  [2, { year: '2101' }, 'Indica un año válido.'],
  [2, { year: '' }, 'Indica un año válido.'],
  [3, {}, ''],
  [3, { bankCode: '102' }, 'Selecciona un banco válido para recibir tus ganancias.'],
])('in step %i, the change %j leads to the message "%s"', (step, change, problem) => {
  const context = { photos: PHOTOS, hasAccountPhoto: true, now: NOW };
  expect(stepProblem(step, { ...FORM, ...change }, context)).toBe(problem);
});

test('each step asks for its photos', () => {
  const problem = (step: number, photos: Photos) =>
    stepProblem(step, FORM, { photos, hasAccountPhoto: false, now: NOW });
  // Neither the photos nor the account offer a face here, so the first step refuses.
  expect(problem(0, PHOTOS)).toMatch(/foto de perfil/);
  expect(problem(0, { PROFILE_PHOTO: photo() })).toBe('');
  expect(problem(1, { ...PHOTOS, LICENSE_BACK: undefined })).toMatch(/ambas caras/);
  expect(problem(2, { ...PHOTOS, VEHICLE_PLATE: undefined })).toMatch(/de la placa/);
});

test('the form is filled with the data that is already known', () => {
  // Two states have a Lagunillas.
  expect(filledForm(known({ prefill: { city: 'Lagunillas' } }), user).state).toBe('');
  // The state is given, but its list lacks this city, so the city counts as typed.
  const typed = filledForm(known({ prefill: { city: 'El Caserío', state: 'Monagas' } }), user);
  expect(isCityTyped(typed)).toBe(true);
  const sent = filledForm(
    known({
      prefill: { documentId: 'V-1', phone: '0412' },
      application: {
        vehicleData: { capacity: 12, hasAirConditioning: false },
        licenseData: { number: 'L-9' },
      },
    }),
    user,
  );
  // The payout details have no source of their own here, so they fall back to the prefill and then
  // to the account. "NO" shows that a stored `false` is an answer and not a gap.
  expect(sent).toMatchObject({
    payoutDocumentId: 'V-1',
    payoutPhone: '0412',
    payoutHolderName: 'Ana Pérez',
    licenseType: '3ra',
    licenseNumber: 'L-9',
    airConditioning: 'NO',
  });
  // The stored 12 is kept in the form and only limited to 8 when the seats are read. A stored 0
  // counts as missing and becomes 4.
  expect(seatsOf(sent)).toBe(8);
  expect(seatsOf(filledForm(known({ application: { vehicleData: { capacity: 0 } } }), user))).toBe(
    4,
  );
});

test('an application is sent trimmed, without empty fields, and with new photos only', () => {
  const consent = { type: 'DRIVER_TERMS', version: '1', sha256: 'a', accepted: true } as const;
  // Only these two have image data, so only they are new.
  const photos = { ...PHOTOS, PROFILE_PHOTO: photo('', 'face'), VEHICLE_SIDE: photo('', 'side') };
  const form = { ...FORM, licenseNumber: 'L-9', payoutPhone: ' ', emergencyPhone: '' };
  const body = submissionOf(form, { consent, photos, isCorrection: false });
  expect(body.license).toEqual({ number: 'L-9', type: '3ra', expiresAt: '2030-01-01' });
  expect(body.vehicle).toMatchObject({ plate: 'ABC123', year: 2015, capacity: 4 });
  expect(body.personal).not.toHaveProperty('emergencyPhone');
  expect(body.payout).not.toHaveProperty('phone');
  // In a first application the profile photo is left out, although it is new. The next line shows
  // that a correction includes it.
  expect(Object.keys(body.documents)).toEqual(['VEHICLE_SIDE']);
  expect(Object.keys(newPhotos(photos, true))).toEqual(['PROFILE_PHOTO', 'VEHICLE_SIDE']);
  // A photo known from the account has an address but no image data, so even a correction doesn't
  // send it back.
  expect(newPhotos(knownPhotos(known({ prefill: { avatarUrl: '/a.jpg' } })), true)).toEqual({});
});

// One length stands for one attempt. 270,000 characters are accepted at once, while one more leads
// to a second attempt, which may have up to 278,000. An empty result is never accepted, however
// short it is.
test.each([
  [[270_000], 270_000],
  [[270_001, 278_000], 278_000],
  [[270_001, 278_001], null],
  [[0, 0], null],
])('if its attempts have %j characters, a photo is sent with %j', async (lengths, kept) => {
  picturesControls.nextJpegs(...lengths.map((length) => 'x'.repeat(length)));
  const photo = smallPhoto('file:///photo.jpg');
  // The assertion must be returned, or the test would end before the promise settles.
  if (kept === null) return expect(photo).rejects.toThrow(/demasiado pesada/);
  expect((await photo).imageBase64).toHaveLength(kept);
  // The smaller picture is made from the photo itself, not from the first attempt.
  return expect((await photo).previewUri).toBe(`file:///photo.jpg-${kept === 270_000 ? 640 : 480}`);
});
