import { argbFromHex, cameraOf, validCoordinate } from './camera';

const center = { latitude: 10.5, longitude: -66.9 };

test.each([
  [{ latitudeDelta: 0.012, longitudeDelta: 0.03 }, 13],
  [{}, 13],
  [{ longitudeDelta: 0.005 }, 13],
  [{ latitudeDelta: 0.03 }, 13],
  [{ latitudeDelta: 0.0001, longitudeDelta: 0.0001 }, 18],
  [{ latitudeDelta: 0.00097, longitudeDelta: 0.00097 }, 18],
  [{ latitudeDelta: 0.00098, longitudeDelta: 0.00098 }, 17],
  [{ latitudeDelta: 0.062, longitudeDelta: 0.01 }, 12],
  [{ latitudeDelta: 1, longitudeDelta: 1 }, 8],
])('a region of %j is shown at zoom %d', (spans, zoom) => {
  expect(cameraOf({ ...center, ...spans })).toEqual({ target: center, zoom, bearing: 0, tilt: 0 });
});

test('coordinates may be numbers or text', () => {
  expect(validCoordinate({ latitude: '10.5', longitude: -66 })).toBe(true);
  expect(validCoordinate({ latitude: 10.5 })).toBe(false);
  expect(cameraOf({ latitude: NaN, longitude: 1 })).toBeUndefined();
});

test.each([
  ['#2563EB', 0xff2563eb],
  ['b6f000', 0xffb6f000],
  ['#80B6F000', 0x80b6f000],
  ['#abc', 0xff2563eb],
  ['##b6f000', 0xff2563eb],
  [undefined, 0xff2563eb],
])('the colour %s becomes %d', (text, argb) => {
  expect(argbFromHex(text)).toBe(argb);
});
