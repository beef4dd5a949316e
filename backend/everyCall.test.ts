import type { TSchema } from '@sinclair/typebox';
import { Value } from '@sinclair/typebox/value';

import { raiseCharge } from './fares/fareCharges';
import { createOrder } from './orders/orders';
import { book } from './reservations/booking';
import { createRide, matchRide } from './rides/rides';
import { sampleRide } from './seeds/sampleRide';
import { startService } from './service';
import type { Service } from './service';
import { openTicket } from './support/tickets';
import { signIn, stranger } from './testing/people';
import type { Person } from './testing/people';
import type { World } from './world';

/**
 * Tests every call of the service with people who aren't allowed to use it, and with invalid input.
 * New calls are covered automatically.
 */

/** The calls that work without a token. */
const PUBLIC = [
  'GET /app-update', // asked before anybody signs in
  'GET /legal/documents/:type', // read before registering
  'GET /uploads/:file', // pictures are shown by address alone
  'GET /client/profile/avatar-file/:file',
  'POST /auth/login',
  'POST /auth/refresh',
  'POST /auth/logout',
  'POST /auth/register/client',
  'POST /auth/register/verify',
  'POST /auth/forgot-password',
  'POST /auth/reset-password',
];

const MADE_FOR_OTHERS: Record<string, string> = {
  unitId: 'unidad-mixta',
  id: 'unidad-mixta',
  file: 'foto.png',
  type: 'PASSENGER_TERMS',
};
const WRONG_BODIES: object[] = [
  [],
  { toString: null, token: {}, items: 7 },
  { items: [{ id: 'a', kind: 'PAUSE', unitId: { toString: null }, createdAt: { toString: 1 } }] },
  { imageBase64: 'AAAA', mimeType: '__proto__' },
  { lat: 'norte', lng: null, unitId: 'unidad-mixta', routeId: [] },
];

let service: Service;
let outsider: Person;
beforeAll(async () => {
  // The service logs each invalid field.
  jest.spyOn(console, 'warn').mockImplementation();
  service = await startService({ port: 0 });
  outsider = await signIn(service, 'conductor');
});
afterAll(() => service.stop());

const known = () =>
  service.calls
    .filter((call) => !/^(HEAD|OPTIONS)|\*$/.test(call))
    .map((call) => {
      const [method = '', route = ''] = call.split(' ');
      const path = route.replace(/:(\w+)/g, (_, name: string) => MADE_FOR_OTHERS[name] ?? 'nada');
      return { call, method, route, path };
    });
const bodyFor = (method: string, body: object = {}) => (method === 'GET' ? undefined : body);

test('only public calls work without a token', async () => {
  const open: string[] = [];
  for (const { call, method, path } of known()) {
    const { status } = await stranger(service)(method, path, bodyFor(method));
    if (status !== 401) open.push(call);
  }
  // Signing in with a wrong password returns 401, too.
  const expected = PUBLIC.filter((call) => call !== 'POST /auth/login');
  expect(open.filter((call) => call !== 'POST /auth/login').sort()).toEqual(expected.sort());
});

/** Valid input for every call that names a record. */
const GOOD_BODY = {
  lat: 9.75,
  lng: -63.18,
  label: 'Centro',
  point: { lat: 9.75, lng: -63.18 },
  mode: 'NEXT',
  note: 'Nota',
  message: 'Mensaje',
  comment: '',
  rating: 1,
  kind: 'ARRIVAL',
  reference: '12345678',
  bank: '0102',
  confirmedUnpaid: true,
  expectedTotalCents: null,
  noticeId: 'aviso-1',
  proposalId: 'cambio-1',
  incidentId: 'desvio-1',
  routeId: 'trayecto-t-01',
  unitId: 'unidad-mixta',
  targetZoneId: 'zona-t-01-ida',
  type: 'TRAFFIC',
  severity: 'HIGH',
  driverDidNotPickup: true,
  enabled: true,
  manualFull: true,
};
/** Some calls use the same field for different answers, so each call is tried with both sets. */
const ANSWERS = [
  { action: 'CANCEL', decision: 'CANCEL', answer: 'UNSURE' },
  { action: 'ACK', decision: 'REJECT', answer: true, expectedTotalCents: 75 },
];

test('nobody can read or change what belongs to somebody else', async () => {
  const records = someRecords(service.world);
  const before = JSON.stringify(records);
  const reached: string[] = [];
  for (const { call, method, route } of known()) {
    if (!/:\w*[iI]d\b|driver\/location/.test(route) || /favorite/.test(route)) continue;
    // Deleting something that doesn't exist succeeds.
    if (/DELETE.*(notifications|saved-places|proximity)/.test(call)) continue;
    for (const { id } of records) {
      const path = route.replace(':unitId', 'unidad-mixta').replace(/:\w+/, id);
      const statuses: number[] = [];
      for (const answer of ANSWERS) {
        const body = bodyFor(method, { ...GOOD_BODY, ...answer });
        statuses.push((await outsider.call(method, path, body)).status);
      }
      // One of the two sets may be invalid for this call, which then returns 400.
      const isUnknown =
        statuses.includes(404) && statuses.every((each) => [400, 404].includes(each));
      if (!isUnknown) reached.push(`${statuses.join()} ${call} ${id}`);
    }
  }
  expect(reached).toEqual([]);
  expect(JSON.stringify(records)).toBe(before);
});

/**
 * A record of each kind that a call can name. They belong to a passenger and a driver on a ride.
 */
function someRecords(world: World) {
  const unit = world.units.get('unidad-mixta')!;
  const passenger = world.accounts.get('cuenta-pasajera')!;
  const ride = createRide(world, passenger.id, sampleRide());
  matchRide(world, ride, unit);
  const quote = { id: 'cotizacion-1', wishes: sampleRide() };
  const reservations = book(world, passenger, quote, {
    scheduledAt: world.clock.now() + 7_200_000,
    preference: 'DRIVER',
    driverId: 'cuenta-mixta',
    frequency: 'ONCE',
    occurrenceCount: 1,
    fallbackAllowed: false,
  });
  const sides = [
    { accountId: passenger.id, mode: 'PASSENGER', purpose: 'RECHARGE' },
    { accountId: 'cuenta-mixta', mode: 'DRIVER', purpose: 'DEBT' },
  ] as const;
  return [
    unit,
    ride,
    ...reservations,
    raiseCharge(world, { accountId: passenger.id, unit, cents: 75 }),
    ...sides.flatMap(({ accountId, mode, purpose }) => [
      createOrder(world, { accountId, purpose, cents: 500 }),
      openTicket(world, { accountId, mode, category: 'OTHER', subject: 'Duda', message: 'Ayuda' }),
    ]),
  ];
}

/** The fields of a body that may be as long as the whole body. */
function endless(schema: TSchema, name = ''): string[] {
  const parts: [string, TSchema][] = Object.entries(schema.properties ?? {});
  const inner = parts.flatMap(([key, part]) => endless(part, `${name}.${key}`));
  const others: TSchema[] = [schema.items ?? [], schema.anyOf ?? [], schema.allOf ?? []].flat();
  const isEndless = [...'a1'].some((letter) => {
    const text = letter.repeat(5000);
    return [text, Array(5000).fill(text)].some((long) => Value.Check(schema, long));
  });
  const hasLimit = schema.maxLength !== undefined || schema.maxItems !== undefined;
  const isOwn = isEndless && !hasLimit && !schema.anyOf;
  return [...(isOwn ? [name] : []), ...inner, ...others.flatMap((part) => endless(part, name))];
}

test('every text and list in a body has a limit, since many of them are kept', () => {
  const found = [...service.bodies].flatMap(([call, schema]) =>
    endless(schema as TSchema).map((name) => `${call} ${name}`),
  );
  // The phone would send refused changes again for ever. The service checks them one by one.
  const offline = ['id', 'kind', 'unitId', 'payload', 'createdAt'];
  expect(found).toEqual(offline.map((name) => `POST /driver/offline-sync .items.${name}`));
});

test('invalid input is refused or ignored, and never causes an error in the service', async () => {
  const fault = jest.spyOn(console, 'error').mockImplementation();
  const broken: string[] = [];
  for (const { call, method, path } of known()) {
    // These calls would end the session that the next ones need.
    if (/logout|revoke-sessions/.test(call)) continue;
    for (const body of method === 'GET' ? [undefined] : WRONG_BODIES) {
      const { status } = await outsider.call(method, path, body);
      if (status >= 500) broken.push(`${status} ${call} ${JSON.stringify(body)}`);
    }
  }
  expect(broken).toEqual([]);
  expect(fault).not.toHaveBeenCalled();
  fault.mockRestore();
});
