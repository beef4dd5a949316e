import type { DriverUnit } from '@/domain/units';

import { mustStay, readGps } from './browserWays';
import { selectUnit } from './selectUnit';

const unit = (id: string, status: DriverUnit['status']) => ({ id, status }) as DriverUnit;

test.each([
  ['the unit at work, whatever was chosen', ['OFFLINE', 'PAUSED'], 'a', 'b'],
  ['the chosen unit', ['OFFLINE', 'OFFLINE'], 'b', 'b'],
  ['no unit that is pending or blocked, even if it was chosen', ['PENDING', 'BLOCKED'], 'a', ''],
  ['the first usable unit if the chosen one is blocked', ['BLOCKED', 'OFFLINE'], 'a', 'b'],
] as const)('the home shows %s', (_case, [a, b], chosen, expected) => {
  const units = [unit('a', a), unit('b', b)];
  expect(selectUnit({ units }, chosen)?.id ?? '').toBe(expected);
});

const NOW = Date.parse('2026-12-23T12:00:21Z');
const HERE = { ...unit('a', 'ACTIVE'), lat: 9.7, lng: -63.1, lastSeenAt: '2026-12-23T12:00:01Z' };

test.each([
  [{}, 'Reciente'],
  [{ lastSeenAt: '2026-12-23T12:00:00Z' }, 'Sin verificar'],
  [{ status: 'OFFLINE' as const }, 'Sin verificar'],
  [{ lat: null }, 'Revisar'],
])('the position of a unit with %j is shown as "%s"', (changes, expected) => {
  expect(readGps({ ...HERE, ...changes }, NOW).text).toBe(expected);
});

const KNOWN = {
  driver: { units: [unit('a', 'OFFLINE')] },
  accountError: '',
  lacksDriverSide: false,
};

test.each([
  ['possible while the unit is offline', {}, false],
  [
    'refused while a unit is at work',
    { driver: { units: [unit('a', 'OFFLINE'), unit('b', 'PAUSED')] } },
    true,
  ],
  ['refused if the account can’t be loaded', { driver: null, accountError: 'Sin conexión' }, true],
  ['refused if the account couldn’t be loaded again', { accountError: 'Sin conexión' }, true],
  [
    'possible without a driver’s account',
    { driver: null, accountError: 'Sin permiso', lacksDriverSide: true },
    false,
  ],
])('signing out is %s', (_case, changes, expected) => {
  expect(mustStay({ ...KNOWN, ...changes })).toBe(expected);
});
