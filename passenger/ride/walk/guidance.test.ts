import type { DirectionsRoute } from '@/domain/directions';
import { getRideLocationResult } from '@/passenger/maps/deviceLocation';

import { askDirections } from '../directions';
import { createDriverEta, type DriverEta } from './driverEta';
import { MEETING_POINT, matchedRide } from './fixtures';
import { createWalkingGuidance, type WalkingGuidance } from './walkingGuidance';

jest.mock('../directions', () => ({
  ...jest.requireActual('../directions'),
  askDirections: jest.fn(),
}));
jest.mock('@/passenger/maps/resolvePlaceLabel', () => ({
  resolvePlaceLabel: jest.fn(async () => 'Plaza Ayacucho'),
}));
jest.mock('@/passenger/maps/deviceLocation', () => ({ getRideLocationResult: jest.fn() }));

const ask = jest.mocked(askDirections);
const locate = jest.mocked(getRideLocationResult);
const way = (meters: number, seconds: number) =>
  ({
    legs: [{ distance: { value: meters }, duration: { value: seconds } }],
  }) as unknown as DirectionsRoute;
const slowly = (ms: number, route: DirectionsRoute) => () =>
  new Promise<DirectionsRoute>((resolve) => {
    setTimeout(() => resolve(route), ms);
  });
const pass = (ms: number) => jest.advanceTimersByTimeAsync(ms);

const START = Date.parse('2026-03-01T12:00:00Z');
beforeEach(() => {
  jest.useFakeTimers({ now: START });
  ask.mockReset().mockResolvedValue(way(900, 150));
});
afterEach(() => jest.useRealTimers());

describe('the arrival of the vehicle', () => {
  let eta: DriverEta | null;
  let arrival: ReturnType<typeof createDriverEta>;
  beforeEach(() => {
    eta = null;
    arrival = createDriverEta((next) => {
      eta = next;
    });
  });

  test('is known even if the vehicle’s positions come faster than the answers', async () => {
    ask.mockImplementation(slowly(7000, way(900, 150)));
    for (let second = 0; second < 20; second += 1) {
      arrival.update(matchedRide(2000 - 10 * second, Date.now()), 'MATCHED');
      await pass(1000);
    }
    const arrivalAt = { sampledAt: START + 14_000, deadline: START + 164_000 };
    expect(eta).toMatchObject({ km: 0.9, minutes: 2, arrival: arrivalAt });
    expect(ask).toHaveBeenCalledTimes(3);
  });

  test('is requested every 15 seconds while the vehicle stands still, and is at least a minute', async () => {
    ask.mockResolvedValue(way(0, 20));
    for (let second = 0; second < 45; second += 1) {
      arrival.update(matchedRide(500, Date.now()), 'DRIVER_NEAR');
      await pass(1000);
    }
    expect([eta?.minutes, ask.mock.calls.length]).toEqual([1, 3]);
  });

  test('is back soon after a short loss of connection, even if the vehicle stands still', async () => {
    ask.mockRejectedValueOnce(new Error('No line'));
    for (let second = 0; second < 4; second += 1) {
      arrival.update(matchedRide(500, Date.now()), 'MATCHED');
      await pass(1000);
    }
    expect([eta?.minutes, ask.mock.calls.length]).toEqual([2, 2]);
  });

  test.each([
    ['the vehicle has arrived', matchedRide(500, START), 'DRIVER_ARRIVED'],
    ['it may have passed by', matchedRide(500, START, { pickupPossiblyMissed: true }), 'MATCHED'],
    ['nobody has seen it for 31 seconds', matchedRide(500, START - 31_000), 'MATCHED'],
    ['the passenger is aboard', matchedRide(500, START, { status: 'PICKED_UP' }), 'IN_PROGRESS'],
  ] as const)('is forgotten when %s, and so is the answer on its way', async (_, ride, stage) => {
    arrival.update(matchedRide(500, START - 29_000), 'MATCHED', START);
    await pass(0);
    expect(eta?.minutes).toBe(2);
    ask.mockImplementation(slowly(5000, way(900, 150)));
    arrival.update(matchedRide(400, START), 'MATCHED', START);
    arrival.update(ride, stage, START);
    await pass(6000);
    expect(eta).toBeNull();
  });

  test('isn’t shown if it is minutes old when the passenger comes back on a slow connection', async () => {
    arrival.update(matchedRide(2000, START), 'MATCHED');
    await pass(120_000);
    ask.mockImplementation(slowly(5000, way(300, 40)));
    arrival.update(matchedRide(800, Date.now()), 'MATCHED');
    expect(eta).toBeNull();
    await pass(5000);
    expect(eta?.minutes).toBe(1);
  });

  test.each([way(900, 0), undefined])(
    'is unknown if the route is missing or takes no time (%#)',
    async (route) => {
      ask.mockResolvedValue(route);
      arrival.update(matchedRide(500, START), 'MATCHED');
      await pass(0);
      expect(eta).toBeNull();
    },
  );
});

describe('the walk to the meeting point', () => {
  const HERE = { latitude: 9.76, longitude: -63.17 };
  const THERE = { latitude: 9.77, longitude: -63.17 };
  const told: WalkingGuidance[] = [];
  const moved = jest.fn();
  const recentFix = jest.fn(() => undefined as typeof HERE | undefined);
  const found = (accuracy: number, age = 0) =>
    ({ status: 'ready', coords: THERE, label: '', accuracy, timestamp: START - age }) as const;
  let guidance: ReturnType<typeof createWalkingGuidance>;

  beforeEach(() => {
    told.length = 0;
    moved.mockReset();
    recentFix.mockReset().mockReturnValue(undefined);
    locate.mockReset().mockResolvedValue(found(8));
    guidance = createWalkingGuidance({
      recentFix,
      position: () => HERE,
      onPosition: moved,
      take: (next) => told.push(next),
    });
  });
  afterEach(() => guidance.stop());

  test('is loaded every 8 seconds on foot and every 12 otherwise, until the passenger is aboard', async () => {
    const ride = matchedRide(2000, START);
    guidance.update(ride, 'MATCHED', { isWalking: true, isSeen: true });
    await pass(8500);
    guidance.update(ride, 'MATCHED', { isWalking: true, isSeen: true });
    const question = [THERE, MEETING_POINT, 'walking'];
    expect(ask.mock.calls).toEqual([question, question]);
    expect(told.at(-1)).toEqual({ route: way(900, 150), meetingPointLabel: 'Plaza Ayacucho' });

    guidance.update(ride, 'MATCHED', { isWalking: false, isSeen: true });
    await pass(11_500);
    expect(ask).toHaveBeenCalledTimes(3);

    ask.mockImplementation(slowly(3000, way(1, 1)));
    await pass(1000);
    guidance.update(ride, 'IN_PROGRESS', { isWalking: false, isSeen: true });
    await pass(20_000);
    expect(ask).toHaveBeenCalledTimes(4);
    expect(told.at(-1)).toEqual({ meetingPointLabel: '' });
  });

  test.each([
    ['the walk’s own position', HERE, found(8), HERE, 0],
    ['an exact fix', undefined, found(50), THERE, 1],
    [
      'an exact fix from before the clock was set back a little',
      undefined,
      found(8, -2000),
      THERE,
      1,
    ],
    ['the last place when the fix is vague', undefined, found(51), HERE, 0],
    ['the last place when the fix is old', undefined, found(8, 16_000), HERE, 0],
    ['the last place without any fix', undefined, { status: 'denied', label: '' }, HERE, 0],
  ] as const)('begins at %s', async (_, recent, result, from, moves) => {
    recentFix.mockReturnValue(recent);
    locate.mockResolvedValue(result);
    guidance.update(matchedRide(2000, START), 'MATCHED', { isWalking: true, isSeen: true });
    await pass(0);
    expect(ask).toHaveBeenCalledWith(from, MEETING_POINT, 'walking');
    expect(moved).toHaveBeenCalledTimes(moves);
  });

  test('keeps the stop’s own name if there is no answer', async () => {
    ask.mockRejectedValue(new Error('Sin conexión'));
    guidance.update(matchedRide(2000, START), 'SEARCHING', { isWalking: false, isSeen: true });
    await pass(0);
    expect(told).toEqual([{ meetingPointLabel: 'Av. Bolívar' }]);
  });
});
