import { cameraAhead, cameraAt, cameraFor, regionOf } from './camera';

const BOX = { width: 400, height: 800 };
const SHEET = { top: 40, right: 0, bottom: 360, left: 0 };
const region = { latitude: 9.75, longitude: -63.17, latitudeDelta: 0.04, longitudeDelta: 0.04 };

test.each([
  ['a free map', BOX],
  ['a map under a sheet', { ...BOX, padding: SHEET }],
])('%s shows the whole region, as large as it can', (_name, frame) => {
  const shown = regionOf(cameraFor(region, frame), frame);
  expect(shown.latitude).toBeCloseTo(region.latitude, 4);
  expect(shown.longitude).toBeCloseTo(region.longitude, 6);
  expect(Math.min(shown.latitudeDelta, shown.longitudeDelta)).toBeCloseTo(0.04, 3);
});

test('a place is shown in the middle of the part that a sheet leaves free', () => {
  const { center, zoom } = cameraAt(region, 13, { ...BOX, padding: SHEET });
  // 160 pixels above the middle of the box, and none beside it.
  const degreesAPixel = 360 / 256 / 2 ** zoom;
  expect(center.longitude).toBe(region.longitude);
  const higher = (region.latitude - center.latitude) / degreesAPixel;
  expect(higher / Math.cos((9.75 * Math.PI) / 180)).toBeCloseTo(160, 0);
});

test('on a map that is turned to the east, the camera moves up by moving east', () => {
  const camera = { target: { latitude: 9.75, longitude: -63.17 }, zoom: 13, bearing: 90, tilt: 0 };
  const { target } = cameraAhead(camera, 100);
  expect(target.latitude).toBeCloseTo(9.75, 6);
  expect(target.longitude).toBeCloseTo(-63.17 + (100 * 360) / 256 / 2 ** 13, 6);
  expect(cameraAhead({ ...camera, target }, -100).target.longitude).toBeCloseTo(-63.17, 9);
});
