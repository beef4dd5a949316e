import type { DriverUnit } from '@/domain/units';

import { mustStay, readGps, selectUnit } from './browserWays';

const unit = (id: string, status: DriverUnit['status']) => ({ id, status }) as DriverUnit;

test.each([
  ['the one at work, whatever was chosen', ['OFFLINE', 'PAUSED'], 'a', 'b'],
  ['the chosen one', ['OFFLINE', 'OFFLINE'], 'b', 'b'],
  ['never one that waits or is barred, even when it is chosen', ['PENDING', 'BLOCKED'], 'a', ''],
  ['else the first that may work', ['BLOCKED', 'OFFLINE'], 'a', 'b'],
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
])('the position of a unit with %j', (changes, expected) => {
  expect(readGps({ ...HERE, ...changes }, NOW).text).toBe(expected);
});

const KNOWN = {
  driver: { units: [unit('a', 'OFFLINE')] },
  accountError: '',
  lacksDriverSide: false,
};

test.each([
  ['with the unit off line', {}, false],
  ['with a unit at work', { driver: { units: [unit('a', 'OFFLINE'), unit('b', 'PAUSED')] } }, true],
  ['when the record can’t be read', { driver: null, accountError: 'Sin conexión' }, true],
  ['when the last read failed', { accountError: 'Sin conexión' }, true],
  [
    'without a driver’s side',
    { driver: null, accountError: 'Sin permiso', lacksDriverSide: true },
    false,
  ],
])('%s the driver must stay: %j', (_case, changes, expected) => {
  expect(mustStay({ ...KNOWN, ...changes })).toBe(expected);
});
