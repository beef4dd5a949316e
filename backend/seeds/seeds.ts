/*
 * Fills a town with demo accounts, their units and their pictures. Small helpers inside seed share
 * the world, the current time and the accepted terms, and each account states just what differs
 * from the defaults. An account is added before its units, which need its id. The drawn pictures
 * are kept between calls, but are added anew to the store of each town.
 */
import { DOCUMENT_KINDS } from '@/domain/driverApplication';
import type { DocumentKind } from '@/domain/drivers';
import type { SavedPlace } from '@/domain/passengers';
import { DAY_MS } from '@/domain/venezuelaTime';

import { newAccount } from '../accounts/account';
import type { Account } from '../accounts/account';
import { newUnit } from '../drivers/applications';
import { NEW_DRIVER } from '../drivers/driver';
import type { Application, Driver, Vehicle } from '../drivers/driver';
import type { LegalDocuments } from '../legal/documents';
import type { Picture, Pictures } from '../pictures/pictures';
import { TRAYECTOS } from '../town/trayectos';
import type { World } from '../world';
import { car, licence, portrait } from './photos';

/** The demo accounts, which all have the same password. */
export const DEMO_ACCOUNTS = [
  { email: 'pasajera@example.com', shows: 'pasajera' },
  { email: 'mixta@example.com', shows: 'pasajera y conductora, con foto y una unidad' },
  { email: 'conductor@example.com', shows: 'solo conductor, con dos unidades' },
  { email: 'sinfoto@example.com', shows: 'conductor sin foto' },
  { email: 'sinunidad@example.com', shows: 'conductor sin unidades' },
  { email: 'postulante@example.com', shows: 'postulación con correcciones pendientes' },
] as const;

/**
 * Also the base of other cars, which replace the plate and sometimes the colour.
 */
const CAR: Vehicle = {
  make: 'Toyota',
  model: 'Corolla',
  year: 2012,
  color: 'Blanco',
  plate: 'AB123KE',
  capacity: 4,
  hasAirConditioning: true,
};
const VAN: Vehicle = {
  make: 'Ford',
  model: 'Econoline',
  year: 2008,
  color: 'Azul',
  plate: 'AC456KE',
  capacity: 8,
  hasAirConditioning: false,
};

const SAVED_PLACES: SavedPlace[] = [
  {
    id: 'lugar-casa',
    kind: 'HOME',
    label: 'Casa',
    address: 'Avenida Juncal, El Parquecito, Maturín',
    lat: 9.7512,
    lng: -63.177,
  },
  {
    id: 'lugar-trabajo',
    kind: 'WORK',
    label: 'Trabajo',
    address: 'Centro Comercial Tipuro, Tipuro, Maturín',
    lat: 9.785,
    lng: -63.1985,
  },
  {
    id: 'lugar-estudio',
    kind: 'CUSTOM',
    label: 'Universidad',
    address: 'Universidad de Oriente, Alto Paramaconi, Maturín',
    lat: 9.77,
    lng: -63.193,
  },
];

/**
 * What a town needs to be filled. The password comes already hashed, and the same hash goes to
 * each account added here.
 */
interface Parts {
  world: World;
  legal: LegalDocuments;
  pictures: Pictures;
  passwordHash: string;
}

/** Drawn only once, since tests fill many towns. */
let photos: Record<'green' | 'blue' | 'licence' | 'car', Picture> | undefined;

/** Fills an empty town. The ids must never change, since the simulated phones remember them. */
export function seed({ world, legal, pictures, passwordHash }: Parts): void {
  const now = world.clock.now();
  // Takes the versions from the current documents, so the demo accounts stay up to date when the
  // terms change.
  const accepted = {
    PASSENGER_TERMS: legal.get('PASSENGER_TERMS').version,
    DRIVER_TERMS: legal.get('DRIVER_TERMS').version,
  };

  // The extra fields come last, so they can replace any default, such as the accepted terms.
  // Accounts are 200 days old, well before the month of sample rides begins.
  const person = (key: string, name: string, phone: string, more: Partial<Account> = {}) =>
    world.accounts.add(
      newAccount({
        id: `cuenta-${key}`,
        email: `${key}@example.com`,
        name,
        phone,
        passwordHash,
        createdAt: now - 200 * DAY_MS,
        accepted,
        ...more,
      }),
    );
  // The route is an index into the trayectos. If the town has fewer of them, the unit gets no
  // route instead of failing.
  const unit = (key: string, code: string, driver: Account, vehicle: Vehicle, route = 0) =>
    world.units.add({
      ...newUnit(`unidad-${key}`, driver.id, code, vehicle),
      routeId: TRAYECTOS[route]?.id ?? null,
    });
  // Builds the driver profile and the approved application from the same personal data and payout
  // details, so that the two agree. Without a picture, the driver has no photo.
  const driverSide = (documentId: string, picture: string | null): Partial<Account> => {
    const personal = { documentId, city: 'Maturín', address: 'Centro', emergencyPhone: '' };
    const sent = application({ ...HOME, ...personal }, { status: 'APPROVED' });
    const { payout } = sent;
    const driver: Driver = { ...NEW_DRIVER, ...personal, picture, payout, updatedAt: now };
    return { driver, application: sent };
  };
  photos ??= {
    green: portrait([182, 240, 0], [7, 30, 70]),
    blue: portrait([150, 190, 240], [240, 140, 0]),
    licence: licence(),
    car: car(),
  };
  // A constant keeps the type without undefined inside the functions below, which a variable that
  // can be reassigned wouldn't.
  const drawn = photos;
  const green = () => pictures.add(drawn.green);
  const blue = () => pictures.add(drawn.blue);
  // The profile gets a portrait and the licence kinds the card. Any other kind falls back to the
  // car, including kinds added later.
  const documentPhoto = (kind: DocumentKind) => {
    if (kind === 'PROFILE_PHOTO') return blue();
    return pictures.add(kind.startsWith('LICENSE') ? drawn.licence : drawn.car);
  };

  // The favourite driver is named by id, before that account is added below.
  person('pasajera', 'Pasajera Kelto', '0414-5550101', {
    emergencyPhone: '0414-5550100',
    savedPlaces: SAVED_PLACES,
    favoriteDrivers: ['cuenta-mixta'],
  });

  const both = person('mixta', 'Conductora Kelto', '0414-5550102', {
    picture: green(),
    ...driverSide('V-10000002', green()),
  });
  // playPast looks this unit up by its id and does nothing without it. The unit serves the first
  // trayecto, as no route is given.
  unit('mixta', 'K-201', both, CAR);

  // Switching off the passenger side makes this a driver only.
  const driver = person('conductor', 'Conductor Kelto', '0414-5550103', {
    role: 'DRIVER',
    passenger: false,
    ...driverSide('V-10000003', blue()),
  });
  // The two units serve the second and third trayecto, so this driver's units are on different
  // routes.
  unit('conductor-1', 'K-202', driver, { ...CAR, plate: 'AD789KE', color: 'Gris' }, 1);
  unit('conductor-2', 'K-203', driver, VAN, 2);

  const faceless = person('sinfoto', 'Conductor sin foto', '0414-5550104', {
    ...driverSide('V-10000004', null),
  });
  unit('sinfoto', 'K-204', faceless, { ...CAR, plate: 'AE012KE', color: 'Rojo' });

  // Approved as a driver, but no unit is added.
  person('sinunidad', 'Conductor sin unidad', '0414-5550105', driverSide('V-10000005', blue()));

  // The empty object replaces the default, so no terms are accepted yet. There's no driver profile
  // either, just an application with a photo for each document kind and one correction to make.
  person('postulante', 'Postulante Kelto', '0414-5550106', {
    picture: blue(),
    accepted: {},
    application: application(
      { ...HOME, documentId: 'V-10000006', city: 'Maturín', address: 'Tipuro, calle 3, casa 8' },
      {
        status: 'CHANGES_REQUIRED',
        documents: Object.fromEntries(DOCUMENT_KINDS.map((kind) => [kind, documentPhoto(kind)])),
        reviewComment: 'Necesitamos una foto más clara de tu licencia.',
        changesRequested: ['Foto de la licencia por delante'],
      },
    ),
  });
}

/**
 * These constants stand below seed but are read when it runs, so seed can't be called before the
 * module has finished loading.
 */
const HOME = { birthDate: '1988-04-12', state: 'Monagas', emergencyPhone: '' };
/**
 * The decision is spread last and can replace any default, such as the empty documents. The payout
 * takes its document id from the personal data, so the two match unless the decision brings its
 * own payout.
 */
const application = (
  personal: Application['personal'],
  decision: Pick<Application, 'status'> & Partial<Application>,
): Application => ({
  personal,
  license: { number: '', type: '3ra', expiresAt: '2032-06-30' },
  payout: {
    bankCode: '0102',
    phone: '0414-5550102',
    documentId: personal.documentId,
    holderName: 'Kelto',
  },
  documents: {},
  nextStepAt: null,
  vehicle: { ...CAR, plate: 'AF345KE' },
  reviewComment: '',
  changesRequested: [],
  ...decision,
});
