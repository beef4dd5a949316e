import type { DriverUnit } from '@/domain/units';
import type { Trayecto } from '@/driver/dispatch/trayectos/trayectos';
import type { DriverProfile } from '@/driver/home/driverProfile';
import type { WorkZone } from '@/driver/journey/workZones';

import { openDirections, selectedDirection, selectedTrayecto, selectedUnit } from './choices';

const unit = (id: string, status: DriverUnit['status'] = 'OFFLINE', routeId = '') =>
  ({ id, status, route: routeId ? { id: routeId } : null }) as DriverUnit;
const driver = (...units: DriverUnit[]): DriverProfile => ({ units, requestedRouteId: 'asked' });
const trayecto = (id: string) =>
  ({ id, name: `${id} → B`, origin: id, destination: 'B' }) as Trayecto;
const zone = (
  id: string,
  routeId: string,
  direction: WorkZone['authorizedDirection'],
): WorkZone => ({
  id,
  code: id.toUpperCase(),
  name: id,
  corridorId: routeId,
  authorizedRouteId: routeId,
  authorizedDirection: direction,
  enabled: true,
  remote: true,
});

test.each<[string, DriverProfile | null, string, string, string | undefined]>([
  ['the running one', driver(unit('a'), unit('b', 'PAUSED')), '', '', 'b'],
  ["the driver's own choice before it", driver(unit('a'), unit('b', 'ACTIVE')), 'a', '', 'a'],
  ['the first when none runs', driver(unit('a'), unit('b')), 'gone', '', 'a'],
  ['the one of the last day', driver(unit('a'), unit('b')), '', 'b', 'b'],
  ['not that one while another runs', driver(unit('a', 'ACTIVE'), unit('b')), '', 'b', 'a'],
  [
    'none that may not work',
    driver(unit('a', 'PENDING'), unit('b', 'BLOCKED'), unit('c')),
    '',
    'b',
    'c',
  ],
  ['one that may not work before none', driver(unit('a', 'BLOCKED')), '', '', 'a'],
  ['none in a record without a list', { units: {} } as unknown as DriverProfile, '', '', undefined],
])('the selected unit: %s', (_case, record, chosen, last, expected) => {
  expect(selectedUnit(record, chosen, last)?.id).toBe(expected);
});

const LIST = ['running', 'chosen', 'own', 'asked'].map(trayecto);

test.each<[string, DriverUnit[], string, string | undefined]>([
  ['of a unit at work', [unit('a'), unit('b', 'ACTIVE', 'running')], 'chosen', 'running'],
  ['that the driver chose', [unit('a', 'OFFLINE', 'own')], 'chosen', 'chosen'],
  ['of the unit', [unit('a', 'OFFLINE', 'own')], 'not in the list', 'own'],
  ['that the driver asked for', [unit('a')], '', 'asked'],
])('the selected trayecto: the one %s', (_case, units, chosen, expected) => {
  const record = driver(...units);
  expect(selectedTrayecto(LIST, record, chosen, units[0] ?? null)?.id).toBe(expected);
});

test('a saved direction counts only on its own trayecto, by its id or its code', () => {
  const there = zone('there', 'own', 'OUTBOUND');
  const zones = [there, zone('back', 'own', 'RETURN'), zone('far', 'chosen', 'OUTBOUND')];
  const select = (id: string, code: string, on: Trayecto | null) =>
    selectedDirection(zones, { id, code }, on)?.id;
  expect(select('there', '', trayecto('own'))).toBe('there');
  expect(select('renamed', 'THERE', trayecto('own'))).toBe('there');
  expect(select('there', '', trayecto('chosen'))).toBeUndefined();
  expect(select('there', '', null)).toBe('there');
  expect(openDirections(trayecto('own'), zones).map(({ id }) => id)).toEqual([
    'OUTBOUND',
    'RETURN',
  ]);
  expect(openDirections(trayecto('chosen'), zones)).toEqual([]);
});
