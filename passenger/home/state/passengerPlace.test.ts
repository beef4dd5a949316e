import type { FoundLocation } from '@/passenger/maps/deviceLocation';

import {
  afterFix,
  afterLook,
  afterPause,
  afterSearch,
  asksAgainIn,
  isFreshLocation,
  UNKNOWN_PLACE,
} from './passengerPlace';

const NOW = Date.parse('2026-03-02T12:00:00Z');
const METER = 1 / 111_195;

const fix = (metersNorth: number, timestamp: number): FoundLocation => ({
  status: 'ready',
  coords: { latitude: 9.75 + metersNorth * METER, longitude: -63.17 },
  label: 'Tu ubicación actual',
  accuracy: 8,
  timestamp,
});
const found = afterSearch(UNKNOWN_PLACE, { ...fix(0, NOW), label: 'Avenida Juncal' }, NOW);

test('a walk moves the passenger at once, but only causes a request now and then', () => {
  const walked = (meters: number, afterMs: number) =>
    afterFix(found, fix(meters, NOW + afterMs), NOW + afterMs);
  expect(walked(2, 20_000).position).toEqual(found.position);
  expect(walked(4, 20_000).position).not.toEqual(found.position);
  expect(walked(59, 20_000).queryPoint).toEqual(found.queryPoint);
  expect(walked(61, 14_000).queryPoint).toEqual(found.queryPoint);
  expect(walked(61, 15_000).queryPoint).toEqual(walked(61, 15_000).position);
  expect(walked(61, 15_000).location.label).toBe('Avenida Juncal');
  // If the passenger stands still from now on, the service is asked about this place later, without
  // another fix.
  expect(asksAgainIn(walked(61, 14_000), NOW + 14_000)).toBe(1000);
  expect(asksAgainIn(walked(59, 14_000), NOW + 14_000)).toBeNull();
});

test('a place keeps its name, and a passenger who has gone on gets no wrong one', () => {
  const walked = (meters: number) => afterFix(found, fix(meters, NOW + 20_000), NOW + 20_000);
  expect(walked(90).location.label).toBe('Avenida Juncal');
  const far = walked(110);
  expect(far.location.label).toBe('Tu ubicación actual');
  // The search began before the watch found the same place, and adds its name.
  const search = { ...fix(115, NOW + 19_000), label: 'Calle Bolívar' };
  const named = afterSearch(far, search, NOW + 21_000);
  expect(named).toMatchObject({ position: far.position, location: { label: 'Calle Bolívar' } });
});

test('after a long pause, the place counts as a remembered one until the next fix', () => {
  expect(afterPause(found, 40_000)).toBe(found);
  const old = afterPause(found, 50_000);
  expect(isFreshLocation(old.location)).toBe(false);
  const here = afterFix(old, fix(5, NOW + 50_000), NOW + 50_000);
  expect(here.location).toMatchObject({ label: 'Avenida Juncal' });
  expect(isFreshLocation(here.location)).toBe(true);
});

test('an older position never replaces a newer one', () => {
  expect(afterFix(found, fix(500, NOW - 1), NOW)).toBe(found);
  expect(afterSearch(found, fix(500, NOW - 1), NOW)).toBe(found);
});

test('the passenger still moves on the map after the phone’s clock was set back', () => {
  const earlier = NOW - 3_600_000;
  const moved = afterFix(found, fix(500, earlier), earlier);
  expect(moved.position).toEqual(fix(500, earlier).coords);

  // A fix from the future doesn't block those that follow.
  const ahead = afterSearch(UNKNOWN_PLACE, fix(0, NOW + 3_600_000), NOW);
  expect(afterFix(ahead, fix(500, NOW + 5000), NOW + 5000).position).toEqual(fix(500, 0).coords);
});

test('an inaccurate position only replaces an exact one that is old', () => {
  const vague = (timestamp: number) => ({ ...fix(3000, timestamp), accuracy: 1500 });
  for (const after of [afterSearch, afterFix, afterLook]) {
    expect(after(found, vague(NOW + 119_000), NOW + 119_000)).toBe(found);
    const moved = after(found, vague(NOW + 120_000), NOW + 120_000);
    expect(moved).toMatchObject({ position: fix(3000, 0).coords, queryPoint: fix(3000, 0).coords });
  }
});

test('a search that the passenger didn’t ask for changes nothing if it fails', () => {
  const later = NOW + 200_000;
  const old = { ...fix(900, later), cached: true as const };
  expect(afterLook(found, old, later)).toBe(found);
  expect(afterLook(found, { status: 'error', label: 'Nada' }, later)).toBe(found);
  const isOff = { status: 'disabled', label: 'Activa la ubicación' } as const;
  expect(afterLook(found, isOff, later).location).toBe(isOff);
  // If the passenger stands still, the service isn't asked again, and the place keeps its name.
  const here = afterLook(found, { ...fix(20, later), label: 'Calle Azcúe' }, later);
  expect(here).toMatchObject({
    queryPoint: found.queryPoint,
    location: { label: 'Avenida Juncal' },
  });
});

test('the last known position is shown, and a refused permission leaves it as it is', () => {
  const old = afterSearch(UNKNOWN_PLACE, { ...fix(10, NOW - 300_000), cached: true as const }, NOW);
  expect(old.position).toEqual(fix(10, 0).coords);
  expect(isFreshLocation(old.location)).toBe(false);
  expect(isFreshLocation(afterFix(old, fix(10, NOW), NOW).location)).toBe(true);

  const refused = afterSearch(found, { status: 'denied', label: 'Permiso pendiente' }, NOW);
  expect(refused).toMatchObject({ position: found.position, location: { status: 'denied' } });
});
