import { distanceMeters } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';
import type { RideRequest } from '@/domain/rides';

import { followRide, walkToLine } from './walk';
import type { Walk } from './walk';

const HOME = { lat: 9.7509, lng: -63.1766 };
const MEETING = { lat: 9.7518, lng: -63.1796 };
const rideOf = (status: string, unit?: Point) =>
  ({
    status,
    pickupMeetingLat: MEETING.lat,
    pickupMeetingLng: MEETING.lng,
    ...(unit && { matchedJourney: { unit: { ...unit, heading: 40 } } }),
  }) as RideRequest;

test('a phone walks to the meeting point, waits there, and then moves along with the vehicle', () => {
  let [point, walk, seconds]: [Point, Walk | null, number] = [HOME, null, 0];
  for (; distanceMeters(point, MEETING) > 1; seconds += 1) {
    const step = followRide(point, rideOf('MATCHED', HOME), walk, 1.3);
    expect(distanceMeters(point, step.point)).toBeLessThan(1.4);
    ({ point, walk } = step);
  }
  expect(seconds).toBeGreaterThan(distanceMeters(HOME, MEETING) / 1.3);
  expect(followRide(point, rideOf('MATCHED'), walk, 1.3).heading).toBeNull();

  const vehicle = { lat: 9.76, lng: -63.183 };
  expect(followRide(point, rideOf('PICKED_UP', vehicle), walk, 1.3)).toMatchObject({
    point: vehicle,
    heading: 40,
  });
});

test('a phone without a ride walks to the line instead of jumping there', () => {
  const line = [MEETING, { lat: 9.76, lng: -63.185 }];
  const step = walkToLine(HOME, line, null, 1.3);
  expect(distanceMeters(HOME, step?.point ?? MEETING)).toBeLessThan(1.4);
  expect(walkToLine(MEETING, line, step?.walk ?? null, 1.3)).toBeNull();
});
