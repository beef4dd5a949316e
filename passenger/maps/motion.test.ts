import { demoRestart, motionBearing, motionDuration, reportedBearing } from './motionRules';
import { createVehicleMotion } from './vehicleMotion';
import { walkingDuration } from './walkingMotion';

test.each([
  ['the next report in time', 4000, 40, 4250],
  ['an unknown wait', 0, 40, 5300],
  ['a long wait', 9000, 40, 8250],
  ['reports in quick succession', 100, 40, 350],
  ['a standing vehicle', 5000, 0.5, 0],
  ['a distance too far to have been driven', 5000, 600, 0],
  ['a vehicle that returns after a gap', 25_000, 40, 0],
])('the duration of a glide for %s', (_name, gapMs, meters, expected) => {
  expect(motionDuration(gapMs, meters)).toBe(expected);
});

test.each([
  [1000, 1.2, 1050],
  [200, 1.2, 350],
  [1000, 40, 0],
  [9000, 1.2, 0],
])('a step after %s ms over %s m takes %s ms', (gapMs, meters, expected) => {
  expect(walkingDuration(gapMs, meters)).toBe(expected);
});

test('headings come from reports or from moves that are long enough, and a new demo lap is noticed', () => {
  expect([-10, '', null, 725, 360].map((value) => reportedBearing(value, 7))).toEqual([
    7, 7, 7, 5, 0,
  ]);
  const [from, east] = [
    { latitude: 9.75, longitude: -63.2 },
    { latitude: 9.75, longitude: -63.1 },
  ];
  expect(motionBearing(from, east, 7, 100)).toBeCloseTo(90);
  expect(motionBearing(from, east, 7, 2)).toBe(7);
  expect([demoRestart(900, 20), demoRestart(20, 900), demoRestart(undefined, 20)]).toEqual([
    true,
    false,
    false,
  ]);
});

describe('a vehicle on the map', () => {
  const at = (lat: number, seconds: number, more = {}) => ({
    lat,
    lng: -63.17,
    heading: 180,
    lastSeenAt: `2026-05-04T12:00:${String(seconds).padStart(2, '0')}Z`,
    ...more,
  });
  const shown: { latitude: number; heading: number; at: number }[] = [];
  let stop = () => {};
  function follow(unit = at(9.75, 0)) {
    const vehicle = createVehicleMotion(unit, ({ latitude }, heading) =>
      shown.push({ latitude, heading, at: performance.now() }),
    );
    stop = vehicle.stop;
    return vehicle;
  }

  beforeEach(() => {
    shown.length = 0;
    jest.useFakeTimers();
  });
  afterEach(() => {
    stop();
    jest.useRealTimers();
  });

  test('glides north in small steps and arrives exactly', () => {
    const vehicle = follow();
    jest.advanceTimersByTime(5000);
    vehicle.report(at(9.7504, 5));
    jest.advanceTimersByTime(5400);
    expect(shown.length).toBeGreaterThan(50);
    expect(shown.at(-1)).toMatchObject({ latitude: 9.7504, heading: 0 });
    const steps = shown.slice(1).map((step, index) => step.at - (shown[index]?.at ?? 0));
    expect(Math.min(...steps)).toBeGreaterThanOrEqual(50);
  });

  test('glides to a newer position from where it is shown, not from its last target', () => {
    const vehicle = follow();
    jest.advanceTimersByTime(5000);
    vehicle.report(at(9.7504, 5));
    jest.advanceTimersByTime(2000);
    const halfway = vehicle.shown().latitude;
    vehicle.report(at(9.7508, 7));
    jest.advanceTimersByTime(100);
    expect(halfway).toBeLessThan(9.7503);
    expect(vehicle.shown().latitude - halfway).toBeLessThan(0.0001);
  });

  test('times the next glide from the last report, even if that brought no new position', () => {
    const vehicle = follow();
    jest.advanceTimersByTime(18_000);
    vehicle.report(at(9.75, 18));
    jest.advanceTimersByTime(4000);
    vehicle.report(at(9.7504, 22));
    expect(shown).toEqual([]);
    jest.advanceTimersByTime(4400);
    expect(vehicle.shown().latitude).toBe(9.7504);
  });

  test('jumps to the start of a new demo lap, with the heading that it reports', () => {
    const vehicle = follow(at(9.75, 0, { demoOffsetMeters: 900 }));
    jest.advanceTimersByTime(5000);
    vehicle.report(at(9.7504, 5, { demoOffsetMeters: 20 }));
    expect(shown).toMatchObject([{ latitude: 9.7504, heading: 180 }]);
  });
});
