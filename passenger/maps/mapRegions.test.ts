import { encodePolyline } from '@/domain/geometry';

import { DEFAULT_REGION, regionForPath, safeRegion } from './mapRegions';
import { decodeRoutePolyline, pathDistanceKm } from './routePolylines';

const HERE = { latitude: 9.75, longitude: -63.17 };
const point = (latitude: number, longitude: number) => ({ latitude, longitude });

test.each([
  [0, 0.045],
  [-1, 0.045],
  [NaN, 0.045],
  [0.5, 0.18],
  [0.0001, 0.00018],
])('a map asked for a span of %s degrees shows %s', (asked, latitudeDelta) => {
  const region = { ...HERE, latitudeDelta: asked, longitudeDelta: 0.02 };
  expect(safeRegion(region)).toEqual({ ...HERE, latitudeDelta, longitudeDelta: 0.02 });
});

test('an invalid region is replaced by the town', () => {
  expect(safeRegion({ ...DEFAULT_REGION, latitude: 95 })).toEqual(DEFAULT_REGION);
});

test.each([
  ['one point', [HERE], { ...HERE, latitudeDelta: 0.018, longitudeDelta: 0.018 }],
  ['nothing', [], { ...HERE, latitudeDelta: 0.045, longitudeDelta: 0.045 }],
  [
    'a long path with an invalid point',
    [point(9.6, -63.2), point(99, 0), point(9.8, -63.2)],
    { latitude: 9.7, longitude: -63.2, latitudeDelta: 0.18, longitudeDelta: 0.018 },
  ],
])('the region for %s', (_name, path, expected) => {
  const { latitude, ...rest } = regionForPath(path, HERE);
  expect(latitude).toBeCloseTo(expected.latitude);
  expect(rest).toEqual({ ...expected, latitude: undefined });
});

describe('a line', () => {
  const line = [
    { lat: 9.7431, lng: -63.1779 },
    { lat: 9.7506, lng: -63.1791 },
  ];
  const points = line.map(({ lat, lng }) => point(lat, lng));
  const encoded = encodePolyline(line);

  test.each([
    ['encoded', encoded, points],
    ['a list of pairs', ` ${JSON.stringify(line.map(({ lat, lng }) => [`${lat}`, lng]))}`, points],
    [
      'a list of objects, one of them off the earth',
      JSON.stringify([...line, { lat: 95, lng: 1 }]),
      points,
    ],
    ['cut in the middle of a number', encoded.slice(0, -1), []],
    ['cut between latitude and longitude', '_p~iF', []],
    ['broken JSON', '[[9.7,-63', []],
    ['missing', null, []],
  ])('gives the right points when it is %s', (_name, text, expected) => {
    expect(decodeRoutePolyline(text)).toEqual(expected);
  });

  test('is measured in kilometres on the globe', () => {
    expect(pathDistanceKm(points)).toBeCloseTo(0.844, 2);
    expect(pathDistanceKm([HERE])).toBe(0);
  });
});
