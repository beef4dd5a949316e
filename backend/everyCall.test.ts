import { startService } from './service';
import type { Service } from './service';
import { signIn, stranger } from './testing/people';
import type { Person } from './testing/people';

/**
 * Every call that the service knows, tried by people who have no right to it and with input that makes
 * no sense. New calls are covered the day they are added.
 */

/** Answered without a token, each for a reason. */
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
      return { call, method, path };
    });
const bodyFor = (method: string, body: object = {}) => (method === 'GET' ? undefined : body);

test('without a token only what is public answers', async () => {
  const open: string[] = [];
  for (const { call, method, path } of known()) {
    const { status } = await stranger(service)(method, path, bodyFor(method));
    if (status !== 401) open.push(call);
  }
  // A wrong password is a 401 too.
  const expected = PUBLIC.filter((call) => call !== 'POST /auth/login');
  expect(open.filter((call) => call !== 'POST /auth/login').sort()).toEqual(expected.sort());
});

test('nobody reaches what belongs to somebody else', async () => {
  const before = JSON.stringify(service.world.units.get('unidad-mixta'));
  const reached: string[] = [];
  for (const { call, method, path } of known()) {
    if (
      !/:(unitId|id)\b/.test(call) ||
      /favorite|DELETE.*(notifications|saved-places|proximity)/.test(call)
    )
      continue;
    const { status } = await outsider.call(method, path, bodyFor(method));
    if (status < 400 || status >= 500) reached.push(`${status} ${call}`);
  }
  expect(reached).toEqual([]);
  expect(JSON.stringify(service.world.units.get('unidad-mixta'))).toBe(before);
});

test('input that makes no sense is refused or ignored, and never a fault of the service', async () => {
  const fault = jest.spyOn(console, 'error').mockImplementation();
  const broken: string[] = [];
  for (const { call, method, path } of known()) {
    // They would end the session that the others need.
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
