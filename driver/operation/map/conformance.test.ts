import type { Point } from '@/domain/geometry';

import { type Leg, realStopArrival, routeConforms, sampled } from './conformance';

const METERS_PER_DEGREE = 111_195;
const LAT = 9.75;
const EAST_SCALE = METERS_PER_DEGREE * Math.cos((LAT * Math.PI) / 180);

/** Metres east and north of one corner of the town. */
const at = (east: number, north = 0): Point => ({
  lat: LAT + north / METERS_PER_DEGREE,
  lng: -63.18 + east / EAST_SCALE,
});
const corridor = (expected: Point[], position = expected.at(-1) as Point): Leg => ({
  id: 'leg',
  kind: 'CORRIDOR',
  position,
  label: 'Plaza',
  expected,
});
const straight = corridor([at(0), at(1000)]);
const loop = [at(0), at(300), at(300, 60), at(330, 60), at(330), at(630)];

test.each<[string, Leg, Point[], Point | null, boolean]>([
  ['along the authorised line is accepted', straight, [at(0), at(1000)], at(0), true],
  [
    'through a side street is refused',
    straight,
    [at(0), at(400), at(400, 36), at(600, 36), at(600), at(1000)],
    at(0),
    false,
  ],
  ['that ends 46 m short is refused', straight, [at(0), at(954)], at(0), false],
  ['that ends 34 m short is accepted', straight, [at(0), at(966)], at(0), true],
  ['is refused if the vehicle’s position is unknown', straight, [at(0), at(1000)], null, false],
  ['is refused if the vehicle is 66 m away from it', straight, [at(0), at(1000)], at(0, 66), false],
  ['with a U-turn of 40 m is refused', straight, [at(0), at(500), at(460), at(1000)], at(0), false],
  [
    'that goes back by only 25 m is accepted',
    straight,
    [at(0), at(500), at(475), at(1000)],
    at(0),
    true,
  ],
  ['that leaves out a loop of the line is refused', corridor(loop), [at(0), at(630)], at(0), false],
  ['that includes the loop is accepted', corridor(loop), loop, at(0), true],
  [
    'that drives the last 10 m three times is accepted',
    corridor([at(0), at(10)]),
    [at(0), at(10), at(0), at(10)],
    at(0),
    true,
  ],
  [
    'is refused if the line jumps 31 km',
    corridor([at(0), at(31_000)]),
    [at(30_990), at(31_000)],
    at(30_990),
    false,
  ],
  [
    'is refused without a line to compare it with',
    corridor([at(1000)]),
    [at(0), at(1000)],
    at(0),
    false,
  ],
])('a route %s', (_, plan, route, live, conforms) => {
  expect(routeConforms(plan, route, live)).toBe(conforms);
});

test.each([
  [60, true],
  [100, false],
])('a route that begins %d m ahead of the vehicle is accepted: %s', (ahead, conforms) => {
  // The line turns back beside itself, so that the vehicle is near the route but behind its start.
  const expected = [at(0), at(ahead / 2), at(ahead / 2, 1), at(0, 1), at(0, 600)];
  const route = [at(0, 1), at(0, 600)];
  expect(routeConforms(corridor(expected), route, at(0, 0))).toBe(conforms);
});

test.each([
  [500, true],
  [480, true],
  [470, false],
  [0, false],
  ['500' as unknown as number, false],
])('a 480 m route back to the line is accepted with a limit of %j m: %j', (maxMeters, conforms) => {
  const plan: Leg = {
    id: 'back',
    kind: 'REJOIN',
    position: at(240, 240),
    label: '',
    anchor: at(0),
    maxMeters,
  };
  expect(routeConforms(plan, [at(0), at(240), at(240, 239.9)], at(0))).toBe(conforms);
});

test('a line gets a point every 15 m, or none if there would be more than 10,000', () => {
  expect(sampled([at(0), at(31)])).toHaveLength(4);
  const long = Array.from({ length: 7 }, (_, index) => at(index * 25_000));
  expect(sampled(long.slice(0, 6))).toHaveLength(8336);
  expect(sampled(long)).toEqual([]);
});

test.each([
  [{}, 29, 64, true],
  [{}, 31, 40, false],
  [{}, 0, 66, false],
  [{ stopId: undefined }, 0, 0, false],
])(
  'with %j, a waypoint %d m and a vehicle %d m from the stop are a real arrival: %s',
  (change, waypoint, vehicle, isReal) => {
    const plan = { ...straight, stopId: 'stop', ...change };
    expect(realStopArrival(plan, at(1000 + waypoint), at(1000, vehicle))).toBe(isReal);
  },
);
