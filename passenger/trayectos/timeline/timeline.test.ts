import type { PublishedDirection } from '@/domain/corridors';
import { encodePolyline } from '@/domain/geometry';

import type { ShownUnit } from '../tracking/shownUnits';
import { directedPath, projectOnDirectedPath } from './directedPaths';
import { timelinePublishedUnits } from './directions';
import { buildPublishedTimelineGroup, buildTimelineGroups } from './timelineGroups';
import {
  placeTimelineVehicles,
  timelineBubbleGeometry,
  timelineFraction,
  timelineVehiclesOverlap,
} from './timelinePlaces';
import { formatTimelineDistance, timelineMetrics, timelineTime } from './timelineTexts';
import { slideDuration } from './useSlide';

/** A point given in metres north and east of the start of a road that leads north. */
const at = (north: number, east = 0) => ({
  latitude: north / 111_195,
  longitude: east / 111_195,
});
const road = (...norths: number[]) =>
  JSON.stringify(norths.map((north) => [at(north).latitude, 0]));
const NOW = Date.parse('2026-03-01T12:00:00Z');
const seen = (secondsAgo: number) => new Date(NOW - secondsAgo * 1000).toISOString();

const unit = (meters: number, more: object = {}) =>
  ({
    id: 'u1',
    code: 'KM-001',
    lat: at(meters).latitude,
    lng: 0,
    lastSeenAt: seen(2),
    routeId: 'r1',
    routeCode: 'MT-01',
    targetZoneId: 'z1',
    direction: 'IDA',
    toward: 'Centro',
    quickPath: [{ id: 'a', polyline: road(0, 10_000) }],
    ...more,
  }) as unknown as ShownUnit;

const groups = (units: ShownUnit[], access = at(5000), keptId?: string) =>
  buildTimelineGroups(access, units, NOW, undefined, keptId);

test('vehicles are placed before and after the point where the passenger reaches their path', () => {
  const [group, ...others] = groups([
    unit(4000),
    unit(6500, { id: 'u2', driverName: 'Ana', seatsAvailable: '3', comfort: 'AIR' }),
    unit(7600, { id: 'u3' }),
  ]);
  expect(others).toEqual([]);
  expect(group).toMatchObject({
    id: '["r1","z1","IDA",["a"]]',
    label: 'MT-01 · Ida · Hacia Centro',
    accessMeters: 0,
    afterMeters: 2000,
    outsideCount: 1,
    vehicles: [
      { name: 'Conductor KELTO', seats: 0, signedMeters: expect.closeTo(-1000, 0) },
      { name: 'Ana', seats: 3, comfort: 'AIR', signedMeters: expect.closeTo(1500, 0) },
    ],
  });
});

test.each<[why: string, unit: ShownUnit, access: ReturnType<typeof at>, keptId: string, n: number]>(
  [
    ['shown 30 s after its last position', unit(4000, { lastSeenAt: seen(30) }), at(5000), '', 1],
    ['hidden 31 s after its last position', unit(4000, { lastSeenAt: seen(31) }), at(5000), '', 0],
    [
      'still shown after 31 s if it is the passenger’s own',
      unit(4000, { lastSeenAt: seen(31) }),
      at(5000),
      'u1',
      1,
    ],
    [
      'hidden if its position comes from the future',
      unit(4000, { lastSeenAt: seen(-11) }),
      at(5000),
      'u1',
      0,
    ],
    ['hidden if the passenger is too far from its path', unit(4000), at(5000, 2001), '', 0],
    ['hidden if it is off its path', unit(4000, { lng: at(0, 121).longitude }), at(5000), '', 0],
    ['hidden if it has no path', unit(4000, { quickPath: [] }), at(5000), '', 0],
  ],
)('a vehicle is %s', (_why, vehicle, access, keptId, count) => {
  expect(groups([vehicle], access, keptId)).toHaveLength(count);
});

test('a point on a path that runs there and back is ambiguous, except near the turn', () => {
  const out = [at(0), at(2000)];
  expect(projectOnDirectedPath(at(500), out)).toMatchObject({
    offset: expect.closeTo(500, 0),
    totalMeters: expect.closeTo(2000, 0),
  });
  expect(projectOnDirectedPath(at(500), [...out, at(0, 5)])).toBeUndefined();
  // Near the turn both stretches mean the same place.
  expect(projectOnDirectedPath(at(1990), [...out, at(0, 5)])).toBeDefined();
});

test('legs form a path only if each begins where the last one ended', () => {
  const leg = (id: string, from: number, to: number, ends?: [number, number]) => ({
    id,
    polyline: encodePolyline([
      { lat: at(from).latitude, lng: 0 },
      { lat: at(to).latitude, lng: 0 },
    ]),
    ...(ends && {
      from: { lat: at(ends[0]).latitude, lng: 0 },
      to: { lat: at(ends[1]).latitude, lng: 0 },
    }),
  });
  const way = (...quickPath: object[]) => directedPath(unit(0, { quickPath }))?.path.length;
  expect(way(leg('a', 0, 500), leg('b', 530, 900))).toBe(4);
  expect(way(leg('a', 0, 500), leg('b', 540, 900))).toBeUndefined();
  expect(way(leg('a', 0, 500), leg('a', 500, 900))).toBeUndefined();
  expect(way(leg('a', 0, 500, [0, 500]))).toBe(2);
  expect(way(leg('a', 0, 500, [500, 0]))).toBeUndefined();
});

test('the shown direction has a group even without vehicles, and includes those of its zone', () => {
  const direction = {
    id: 'd1',
    direction: 'VUELTA',
    targetZoneId: 'z1',
    toward: '',
    polyline: road(0, 6000),
  } as PublishedDirection;
  const route = { id: 'r1', code: 'MT-01', directions: [direction] };
  const build = (units: ShownUnit[], access = at(5000)) =>
    buildPublishedTimelineGroup(access, units, route, direction, NOW);
  expect(build([unit(100)])).toMatchObject({
    label: 'MT-01 · Vuelta · Sentido actual',
    vehicles: [],
    afterMeters: expect.closeTo(1000, 0),
  });
  expect(build([unit(100, { direction: undefined, quickPath: null })])?.vehicles).toHaveLength(1);
  expect(build([], at(5000, 2001))).toBeUndefined();

  // With two directions to the same zone, it isn't clear which one a vehicle runs.
  const twice = { ...route, directions: [direction, { ...direction, id: 'd2' }] };
  const plain = unit(100, { direction: undefined });
  const pathIds = (published: object) =>
    timelinePublishedUnits([plain], published as never)[0]?.quickPath?.map(({ id }) => id);
  expect([pathIds(route), pathIds(twice)]).toEqual([['published:d1'], ['a']]);
});

const moving = (signedMeters: number, speed?: number) => ({
  signedMeters,
  speed,
  lastSeenAt: seen(0),
});

test.each([
  [moving(-24), '0,02 km · 0 min', '0,02 km antes del acceso, en el acceso'],
  [
    moving(600, 10),
    '0,6 km · ≈1 min',
    '0,6 km después del acceso, ≈1 min de recorrido a su velocidad, ya pasó',
  ],
  [moving(-1234, 0.5), '1,2 km · — min', '1,2 km antes del acceso, tiempo por confirmar'],
  [moving(-1234, 56), '1,2 km · — min', '1,2 km antes del acceso, tiempo por confirmar'],
])('%j reads %s', (vehicle, label, description) => {
  expect(timelineMetrics(vehicle)).toMatchObject({ label, description });
});

test('an arrival time counts only if it refers to the same moment and place', () => {
  const minutes = (lastSeenAt: string, roadDistanceMeters: number) =>
    timelineTime(moving(-1000, 10), { id: 'u1', etaMinutes: 4.2, roadDistanceMeters, lastSeenAt });
  expect(minutes(seen(15), 1150)).toEqual({ minutes: 5, kind: 'arrival' });
  expect(minutes(seen(16), 1150)).toEqual({ minutes: 2, kind: 'speed' });
  expect(minutes(seen(15), 1151)).toEqual({ minutes: 2, kind: 'speed' });
  expect(timelineTime(moving(-1000, 10), undefined, 7)).toEqual({ minutes: 7, kind: 'arrival' });
  expect([994, 996, -1000].map(formatTimelineDistance)).toEqual(['990 m', '1000 m', '1.0 km']);
});

test('markers stick out of the track by 14 pixels at most, and their bubbles stay on it', () => {
  const vehicles = [-3000, 0, 9000].map((signedMeters, index) => ({
    ...moving(signedMeters),
    id: `u${index}`,
    name: '',
    code: '',
    seats: 0,
  }));
  const fractionOf = (meters: number) => timelineFraction(meters, 3000, 1000);
  const lefts = (width: number) =>
    placeTimelineVehicles([...vehicles, ...vehicles], width, fractionOf, 'u2').map(
      ({ v, left }) => [v.id, left],
    );
  expect(lefts(420)).toEqual([
    ['u2', 386],
    ['u0', -14],
    ['u1', 286],
  ]);
  expect(lefts(19)).toEqual([]);
  expect(timelineVehiclesOverlap(placeTimelineVehicles(vehicles, 200, fractionOf))).toBe(true);

  expect(timelineBubbleGeometry(47, 48)).toBeUndefined();
  expect(timelineBubbleGeometry(100, 48)).toMatchObject({ bubbleWidth: 100 });
  expect(timelineBubbleGeometry(400, 48)).toEqual({
    bubbleWidth: 186,
    inputRange: [0, 69, 283, 352],
    outputRange: [0, -69, -69, -138],
  });
});

test.each([
  ['slides for about the time since its previous report', { left: 60, meters: -900 }, 5300],
  ['jumps when it would drive backwards', { left: 40, meters: -1100 }, 0],
  ['jumps if it has moved further than anybody drives', { left: 90, meters: -499 }, 0],
  [
    'is nudged when its marker moves but its distance doesn’t change',
    { left: 51, meters: -1000 },
    250,
  ],
  ['jumps on a track of another width', { left: 60, meters: -900, width: 200 }, 0],
  ['jumps on a track of another length', { left: 60, meters: -900, range: 7000 }, 0],
])('a vehicle on the timeline %s', (_, to, durationMs) => {
  const from = { left: 50, meters: -1000, width: 300, range: 5000 };
  expect(slideDuration(from, { ...from, ...to }, 5000)).toBe(durationMs);
});
