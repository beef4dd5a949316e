import type { DirectionsRoute } from '@/domain/directions';
import { encodePolyline } from '@/domain/geometry';
import type { RideRequest } from '@/domain/rides';

import { readPlannerParams } from '../plan/params';
import { MEETING_POINT, matchedRide, north } from '../walk/fixtures';
import { type MappedPlan, type MappedRide, plannerMap } from './plannerMap';

const HOME = { latitude: north(300), longitude: MEETING_POINT.longitude };
const WORK = { latitude: north(5000), longitude: MEETING_POINT.longitude };
const way = (from: typeof HOME, to: typeof HOME) =>
  ({
    legs: [],
    overviewPolyline: encodePolyline(
      [from, to].map(({ latitude, longitude }) => ({ lat: latitude, lng: longitude })),
    ),
  }) as unknown as DirectionsRoute;

const PLAN: MappedPlan = {
  stage: 'READY',
  step: 1,
  origin: HOME,
  destination: { ...WORK, label: 'Trabajo', address: 'Trabajo' },
  route: way(HOME, WORK),
  quote: null,
  params: readPlannerParams({}),
};
const riding = (ride: RideRequest | null, more: Partial<MappedRide> = {}): MappedRide => ({
  ride,
  fix: null,
  walk: { meetingPointLabel: '', route: way(HOME, MEETING_POINT) },
  walkMapIsFree: false,
  eta: null,
  tripRoute: null,
  ...more,
});
const now = Date.now();
const ride = (more: Partial<RideRequest> = {}) =>
  matchedRide(-800, now, {
    corridorDropoffLat: north(4000),
    corridorDropoffLng: WORK.longitude,
    ...more,
  });
const flexible = { quickTarget: { flexibleDropoff: true } as RideRequest['quickTarget'] };
const PINS = ['origin', 'destination', 'pickup', 'dropoff', 'unit'] as const;

test.each([
  ['a plan', PLAN, null, ['origin', 'destination']],
  [
    'a plan with a free drop-off',
    { ...PLAN, params: readPlannerParams({ quickFlexible: '1', quickUnitId: 'u1' }) },
    null,
    ['origin'],
  ],
  [
    'a ride whose vehicle is on its way',
    PLAN,
    ride(),
    ['origin', 'destination', 'pickup', 'dropoff', 'unit'],
  ],
  ['a ride with a free drop-off', PLAN, ride(flexible), ['origin', 'pickup', 'unit']],
  [
    'a trip',
    PLAN,
    ride({ status: 'PICKED_UP', ridePhase: 'IN_PROGRESS' }),
    ['destination', 'dropoff', 'unit'],
  ],
  [
    'a trip that is over',
    PLAN,
    ride({ status: 'COMPLETED', ridePhase: 'COMPLETED' }),
    ['origin', 'destination', 'unit'],
  ],
])('the map of %s shows the right pins', (_, plan, shown, pins) => {
  const view = plannerMap(plan, riding(shown));
  expect(PINS.filter((pin) => view[pin])).toEqual(pins);
});

test('the map follows a passenger on foot until they want to see all of it', () => {
  const fix = { rideId: 'ride-1', point: { ...HOME, latitude: north(200) }, at: now };
  const led = plannerMap(PLAN, riding(ride(), { fix }));
  expect(led).toMatchObject({ isLed: true, region: { ...fix.point, latitudeDelta: 0.0048 } });
  const free = plannerMap(PLAN, riding(ride(), { fix, walkMapIsFree: true }));
  expect(free.isLed).toBe(false);
  expect(free.region.latitude).toBeCloseTo(north(-300), 5);
  expect(free.walkPath).toHaveLength(2);
});

test('a vehicle without a position isn’t drawn, and the map says so', () => {
  const blind = ride();
  Object.assign(blind.matchedJourney?.unit ?? {}, { lat: null });
  expect(plannerMap(PLAN, riding(blind))).toMatchObject({ lacksVehicle: true, unit: null });
});
