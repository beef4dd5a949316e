import { manualMapGesture, visualCameraChanged } from './gestures';
import { createVehicleTracker } from './vehicleTracker';
import { driverVisualDuration, officialLineColor, visualHeadingBetween } from './visualFrame';

const here = { latitude: 10, longitude: -63.18 };
const north = (meters: number) => ({ ...here, latitude: here.latitude + meters / 111_195 });

test.each([
  [1000, 10, 1100],
  [-500, 5, 1100],
  [100, 2, 350],
  [3000, 50, 2800],
  [6000, 150, 2800],
  [6001, 10, 0],
  [1000, 151, 0],
  [1000, NaN, 0],
])('after %d ms and %d m the vehicle glides for %d ms', (gap, meters, duration) => {
  expect(driverVisualDuration(gap, meters)).toBe(duration);
});

test.each([
  [350, 10, 0],
  [10, 350, 0],
  [0, 180, 270],
])('halfway between the headings %d and %d is %d', (from, to, heading) => {
  expect(visualHeadingBetween(from, to, 0.5)).toBe(heading);
});

test.each([
  [{ bearing: 1 }, false],
  [{ bearing: 3 }, true],
  [{ zoom: 13.1 }, false],
  [{ zoom: 13.13 }, true],
  [{ tilt: 4 }, true],
  [{ target: north(225) }, false],
  [{ target: north(228) }, true],
  [{ target: { latitude: NaN, longitude: 0 }, zoom: 20 }, false],
])('a camera found at %j was moved by the driver: %s', (found, isMoved) => {
  const set = { target: here, bearing: 359, tilt: 0, zoom: 13 };
  expect(visualCameraChanged(set, { ...set, ...found })).toBe(isMoved);
});

test('a drag begins at 6 points, a pinch with the second finger', () => {
  const start = { x: 10, y: 10 };
  expect(manualMapGesture(start, [{ x: 15.9, y: 10 }])).toBe(false);
  expect(manualMapGesture(start, [{ x: 16, y: 10 }])).toBe(true);
  expect(manualMapGesture(null, [start])).toBe(false);
  expect(manualMapGesture(null, [start, start])).toBe(true);
});

test('a line has the route’s colour if that is a valid one', () => {
  expect(officialLineColor('#aB12fF')).toBe('#aB12fF');
  expect(officialLineColor('#12345')).toBe('#246BFD');
});

test('the vehicle glides on from where it is, and ignores a poor position', () => {
  const vehicle = createVehicleTracker();
  const own = (meters: number, accuracy = 5) => ({
    ...north(meters),
    accuracy,
    capturedAt: 'now',
  });
  const meters = () => ((vehicle.shown()?.fix.latitude ?? NaN) - here.latitude) * 111_195;

  vehicle.follow(null, north(3), 1000);
  expect(meters()).toBeCloseTo(3);
  vehicle.follow(own(23), north(90), 2000);
  vehicle.sample(2550);
  expect(meters()).toBeCloseTo(13);
  vehicle.follow(own(43), null, 2550);
  expect(meters()).toBeCloseTo(13);
  vehicle.sample(9000);
  expect(meters()).toBeCloseTo(43);
  vehicle.follow(own(400, 80), north(60), 9100);
  vehicle.sample(20_000);
  expect(meters()).toBeCloseTo(43);
  vehicle.follow(own(300), null, 20_000);
  vehicle.sample(20_050);
  expect(meters()).toBeCloseTo(300);
});
