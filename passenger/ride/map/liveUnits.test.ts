import type { NearbyFlows } from '@/passenger/maps/answers';

import { type AssignedLiveUnit, rideLiveGroups, rideLiveUnits } from './liveUnits';
import { waitingTrack, type WaitingTrack } from './waitingTrack';

/** A point on a road to the north, so many metres from its start. */
const at = (meters: number) => ({ latitude: meters / 111_195, longitude: 0 });
const road = (...meters: number[]) => JSON.stringify(meters.map((each) => [at(each).latitude, 0]));
const NOW = Date.parse('2026-03-01T12:00:00Z');
const seen = (msAgo: number) => new Date(NOW - msAgo).toISOString();

const unit = (id: string, meters: number, more: object = {}) => ({
  id,
  journeyId: `journey-${id}`,
  lat: at(meters).latitude,
  lng: 0,
  lastSeenAt: seen(2000),
  routeId: 'r1',
  targetZoneId: 'z1',
  quickPath: [{ id: 'a', polyline: road(0, 10_000) }],
  ...more,
});
const answer = (...units: object[]) => ({ units }) as unknown as NearbyFlows;
const assigned = (meters: number, msAgo: number, more: Partial<AssignedLiveUnit> = {}) => ({
  id: 'u1',
  journeyId: 'journey-u1',
  lat: at(meters).latitude,
  lng: 0,
  lastSeenAt: seen(msAgo),
  ...more,
});
const ids = (units: { id: string }[]) => units.map(({ id }) => id);

test.each([
  [{ lastSeenAt: seen(30_000) }, true],
  [{ lastSeenAt: seen(30_001) }, false],
  [{ lastSeenAt: seen(-10_000) }, true],
  [{ lastSeenAt: seen(-10_001) }, false],
  [{ lat: '9.75', lng: ' -63.17 ' }, true],
  [{ lat: ' ' }, false],
  [{ lat: 91 }, false],
  [{ routeId: 'r2' }, false],
])('a vehicle with %j is shown: %s', (more, isShown) => {
  expect(rideLiveUnits(answer(unit('u1', 0, more)), null, 'r1', NOW)).toHaveLength(Number(isShown));
});

test('without a list of vehicles, those of the nearby flows are shown', () => {
  const flows = [
    { id: 'f1', isNearby: false, units: [unit('far', 0)] },
    { id: 'f2', route: { id: 'r1', color: '#123456' }, units: [unit('near', 0)] },
  ];
  const nearby = { units: [{ id: ' ' }], flows } as unknown as NearbyFlows;
  expect(rideLiveUnits(nearby, null, undefined, NOW)).toMatchObject([
    { id: 'near', routeColor: '#123456', signal: 'LIVE' },
  ]);
  const listed = { ...nearby, ...answer(unit('listed', 0)) };
  expect(ids(rideLiveUnits(listed, null, undefined, NOW))).toEqual(['listed']);
});

test('the ride’s own vehicle stays while it is silent, but only on the journey that accepted the ride', () => {
  const former = unit('u1', 9000, { journeyId: 'yesterday' });
  const [own, ...others] = rideLiveUnits(
    answer(former),
    assigned(4000, 300_000, { officialPolyline: road(0, 10_000), officialColor: '#112233' }),
    'r1',
    NOW,
  );
  expect(others).toEqual([]);
  expect(own).toMatchObject({ signal: 'STALE', journeyId: 'journey-u1', routeColor: '#112233' });
  expect(rideLiveGroups(at(5000), own ? [own] : [], NOW, 'u1')).toHaveLength(1);
  expect(rideLiveUnits(answer(), assigned(4000, -10_001), 'r1', NOW)).toEqual([]);
});

test.each([
  ['the nearby answer', 1000, 5000, 4500],
  ['the ride', 5000, 1000, 4000],
  ['the ride if both are equally new', 2000, 2000, 4000],
])('the newest position of the vehicle is shown: that of %s', (_, nearbyAgo, rideAgo, meters) => {
  const nearby = answer(unit('u1', 4500, { lastSeenAt: seen(nearbyAgo), driverName: 'Ana' }));
  const [own] = rideLiveUnits(nearby, assigned(4000, rideAgo), 'r1', NOW);
  expect(own).toMatchObject({ lat: at(meters).latitude, driverName: 'Ana' });
});

describe('the track', () => {
  const PICKUP = at(5000);
  const track = (units: object[], priorityId?: string, previous?: WaitingTrack, aboard = false) => {
    const shown = rideLiveUnits(answer(...units), null, 'r1', NOW);
    const groups = rideLiveGroups(PICKUP, shown, NOW, priorityId);
    return waitingTrack(groups, shown, priorityId, previous, aboard, PICKUP);
  };
  const vehicles = (shown: WaitingTrack | null) => shown && ids(shown.group.vehicles);

  test('ends 2 km after the pickup or, once the passenger is aboard, at the end of the path', () => {
    const units = [unit('u1', 4000, { routeColor: '#aabbcc' }), unit('u2', 7500)];
    const waiting = track(units);
    expect(vehicles(waiting)).toEqual(['u1']);
    expect(waiting).toMatchObject({ color: '#aabbcc', group: { afterMeters: 2000 } });
    const aboard = track(units, 'u2', undefined, true);
    expect(vehicles(aboard)).toEqual(['u1', 'u2']);
    expect(aboard?.group.afterMeters).toBeCloseTo(5000, 0);
  });

  test('keeps its path while its vehicle is missing', () => {
    const before = track([unit('u1', 4000, { routeColor: '#aabbcc' })], 'u1') ?? undefined;
    const between = track([], 'u1', before);
    expect(between).toMatchObject({ path: before?.path, color: '#aabbcc' });
    expect(vehicles(between)).toEqual([]);
    const other = unit('u2', 4900, { targetZoneId: 'z2' });
    expect(track([other], 'u1', before)?.group.id).toBe(before?.group.id);
    expect(track([other, unit('u1', 3000)], undefined, before)?.group.id).toBe(before?.group.id);
  });

  test.each([
    [1900, true, 'Trayecto confirmado'],
    [2100, false, undefined],
  ])('is shown without a vehicle to a passenger who is %i m away from it: %s', (off, _, label) => {
    const pickup = { latitude: at(5000).latitude, longitude: off / 111_195 };
    const route = { id: 'confirmed:j1', path: [at(0), at(10_000)] };
    const shown = waitingTrack([], [], 'u1', undefined, false, pickup, route);
    expect(shown?.group.label).toBe(label);
  });
});
