import { metersBetween } from '@/domain/coordinates';

import {
  anchoredCenter,
  keepHeading,
  operationZoom,
  reliableBearing,
  validDriverPoint,
} from './geometry';

const here = { latitude: 9.75, longitude: -63.18 };
const METERS_PER_DEGREE = (6_371_000 * Math.PI) / 180;
const north = (meters: number) => ({
  ...here,
  latitude: here.latitude + meters / METERS_PER_DEGREE,
});

test.each([
  [{ latitude: 0, longitude: 0 }, false],
  [{ latitude: 0, longitude: -63 }, true],
  [{ latitude: 90.0001, longitude: 1 }, false],
  [{ latitude: '9' as unknown as number, longitude: 1 }, false],
  [undefined, false],
])('%j is a valid position: %s', (point, isValid) => {
  expect(validDriverPoint(point)).toBe(isValid);
});

test.each([
  // previous zoom, metres to the next stop, metres to the farthest pickup, zoom
  [13, 299.9, 0, 15],
  [13, 300.1, 0, 13],
  [15, 449.9, 0, 15],
  [15, 450.1, 0, 13],
  [15, 450.1, 2400, 12],
  [13, 200, 5000, 15],
  [13, null, 2299.9, 13],
  [13, null, 2300.1, 12],
  [12, null, 1700.1, 12],
  [12, null, 1699.9, 13],
])('from zoom %d, stop at %s m, passenger at %d m: zoom %d', (previous, stop, pickup, zoom) => {
  const next = stop === null ? null : north(stop);
  expect(operationZoom(previous, here, [here, north(pickup)], next)).toBe(zoom);
});

test('without a position, the zoom stays the same', () => {
  expect(operationZoom(17, null, [north(9000)], north(10))).toBe(17);
});

test.each([
  [0, 1.5, 0],
  [360, 9, 77],
  [-1, 9, 77],
  [90, 1.49, 77],
  [90, undefined, 77],
])('heading %d at %s m/s is drawn as %d', (heading, speed, drawn) => {
  expect(keepHeading(77, heading, speed)).toBe(drawn);
});

test.each([
  [{ heading: 90, speed: 1.5 }, 30, 90],
  [{ heading: 90, speed: 0.5 }, 30, 77],
  [{ heading: 90, speed: 0.8 }, 30, 0],
  [{ heading: 90, speed: -1 }, 30, 0],
  [{}, 30, 0],
  [{}, 17, 77],
])('a fix with %j, %d m from the last reference, points to %d', (reading, meters, bearing) => {
  expect(reliableBearing(77, here, { ...north(meters), ...reading })).toBeCloseTo(bearing);
});

test.each([
  [16, 800, 0.6, 0, 9.7525918, -63.1766],
  [16, 800, 0.6, 90, 9.7509, -63.1748834],
  [15, 600, undefined, NaN, 9.7534377, -63.1766],
  [16, 800, 0.4, 45, 9.7509, -63.1766],
  [16, 800, 0.9, 0, 9.7551295, -63.1766],
  [16, -5, 0.6, 0, 9.7509, -63.1766],
])(
  'the centre for zoom %d, height %d, anchor %s and heading %d',
  (zoom, height, anchor, heading, lat, lng) => {
    const point = { latitude: 9.7509, longitude: -63.1766 };
    const center = anchoredCenter(point, zoom, height, anchor, heading);
    expect(center.latitude).toBeCloseTo(lat, 6);
    expect(center.longitude).toBeCloseTo(lng, 6);
    expect(metersBetween(point, center)).toBeLessThan(600);
  },
);
