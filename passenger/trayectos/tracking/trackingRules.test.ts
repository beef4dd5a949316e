import { serviceNow } from '@/core/api/serviceTime';

import { type Camera, movedCamera } from './camera';
import type { ShownUnit } from './shownUnits';
import { formatUpdatedAt, listedUnits, type UnitFilter } from './trackingRules';
import { lastSeen, occupancyOf, routeLabel, seatsLabel } from './unitLabels';

const seen = (secondsAgo: number) => new Date(serviceNow() - secondsAgo * 1000).toISOString();
const unit = (id: string, more: object = {}): ShownUnit => ({
  id,
  lat: 9.75,
  lng: -63.17,
  status: 'ACTIVE',
  lastSeenAt: seen(1),
  ...more,
});

test('fresh vehicles come first, then those that arrive first, then the nearest', () => {
  const units = [
    unit('old', { lastSeenAt: seen(95), etaMinutes: 1 }),
    unit('unknown'),
    unit('far', { etaMinutes: 4, distanceKm: 3 }),
    unit('near', { etaMinutes: '4', distanceKm: 1.5 }),
  ];
  const ids = listedUnits(units, 'all', ' ').map(({ id }) => id);
  expect(ids).toEqual(['near', 'far', 'unknown', 'old']);
});

test.each<[UnitFilter, string, string[]]>([
  ['all', 'TIPURO', ['a']],
  ['all', 'las cocuizas', ['b']],
  ['all', 'boqueron', ['c']],
  ['all', 'ab12', ['b']],
  ['busetas', '', ['a', 'b']],
  ['buses', '', ['c']],
  ['favorites', '', ['c']],
])('the filter %s with "%s" leaves %j', (filter, search, expected) => {
  const units = [
    unit('a', { type: 'VAN', route: { code: 'T-01', name: 'Centro → Tipuro' } }),
    unit('b', { type: 'BUSETA', route: 'Las Cocuizas', plate: 'AB123' }),
    unit('c', { type: 'BUS', isFavorite: true, route: 'Boquerón' }),
  ];
  expect(listedUnits(units, filter, search).map(({ id }) => id)).toEqual(expected);
});

test('labels for times, seats and trayectos cope with missing data', () => {
  const now = serviceNow();
  const ages = [4, 59, 60, 3600].map((seconds) =>
    lastSeen(new Date(now - seconds * 1000).toISOString(), now),
  );
  expect(ages).toEqual(['ahora', 'hace 59 s', 'hace 1 min', 'hace 1 h']);
  expect([lastSeen(undefined), lastSeen(seen(-60))]).toEqual(['ahora', 'ahora']);
  expect(seatsLabel(unit('a', { availableSeats: '-2' }))).toBe('0 libres');
  expect(seatsLabel(unit('a', { occupancyStatus: 'medium' }))).toBe('Media');
  expect(occupancyOf(unit('a', { occupancy: 5, capacity: 4 }))).toMatchObject({ percent: 100 });
  expect(occupancyOf(unit('a'))).toEqual({ occupancy: 0, capacity: 1, seats: 1, percent: 0 });
  expect(routeLabel(unit('a', { route: 'Centro' }))).toBe('Trayecto activo');
  expect(formatUpdatedAt('2026-03-01T12:05:09Z')).toBe('Actualizado a las 12:05:09 p.\u00a0m.');
  expect(formatUpdatedAt('2026-03-01T13:05:09Z')).toBe('Actualizado a la 01:05:09 p.\u00a0m.');
  expect(formatUpdatedAt('ayer')).toBe('Información actualizada');
});

test('the camera ignores small movements of vehicles but follows the passenger’s choices', () => {
  const region = (latitude: number) => ({
    latitude,
    longitude: -63.17,
    latitudeDelta: 0.05,
    longitudeDelta: 0.05,
  });
  const still = { wish: null, occasion: 'a', isLed: true, isTakenAlong: false };
  const camera: Camera = { ...still, region: region(9.7), command: region(9.7) };
  const after = (more: object, latitude = 9.8) =>
    movedCamera(camera, { ...still, region: region(latitude), ...more }).command.latitude;
  expect(after({}, 9.704)).toBe(9.7);
  expect(after({})).toBe(9.8);
  // The camera stays while the passenger moves the map, and while a marker takes it along.
  expect(after({ isLed: false })).toBe(9.7);
  expect(after({ isTakenAlong: true })).toBe(9.7);
  expect(after({ isTakenAlong: true, occasion: 'b' })).toBe(9.8);
  expect(after({ isLed: false, wish: region(9.9) })).toBe(9.9);
});
