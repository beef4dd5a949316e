/*
 * Checks how a course moves along a loop of two directions, first with the same street both ways,
 * then with a different street back.
 */
import { distanceMeters, lengthMeters } from '@/domain/geometry';

import { advance, turnRound } from './journey';

// East, then north: about 1095 m and 1112 m.
const LINE = [
  { lat: 9.75, lng: -63.18 },
  { lat: 9.75, lng: -63.17 },
  { lat: 9.76, lng: -63.17 },
];
/**
 * About 2207 m, so the loop there and back is about 4414 m.
 */
const LENGTH = lengthMeters(LINE);
// Comes back through another street, about 222 m further north.
const BACK = [LINE[2]!, { lat: 9.762, lng: -63.17 }, { lat: 9.762, lng: -63.18 }, LINE[0]!];

test('a moving phone follows the line with the right heading, and turns round at its ends', () => {
  const ways = [LINE, LINE.toReversed()] as const;
  const start = { way: 0, alongMeters: 0 } as const;
  // 500 m lies on the eastward leg, hence heading 90. Another 1000 m passes the corner at 1095 m,
  // hence 0 for north.
  const onFirstLeg = advance(ways, start, 500);
  expect(distanceMeters(LINE[0]!, onFirstLeg.point)).toBeCloseTo(500, 0);
  expect(onFirstLeg.heading).toBeCloseTo(90);
  expect(advance(ways, onFirstLeg.course, 1000).heading).toBeCloseTo(0);

  // 500 + 2207 is 500 m past the far end, so the phone is 500 m into way 1, heading south.
  const onWayBack = advance(ways, onFirstLeg.course, LENGTH);
  expect(onWayBack.course).toEqual({ way: 1, alongMeters: expect.closeTo(500) });
  expect(onWayBack.heading).toBeCloseTo(180);

  // 2207 + 500 + 2207 wraps round the loop to 500 m on way 0. Turning round there gives 2207 - 500
  // = 1707 m on way 1, as does moving on 1207 m from 500 m.
  const onceMore = advance(ways, onWayBack.course, LENGTH);
  expect(onceMore.course).toEqual({ way: 0, alongMeters: expect.closeTo(500) });
  expect(turnRound(ways, onceMore.course)).toEqual(
    advance(ways, onWayBack.course, LENGTH - 1000).course,
  );
});

test('a phone comes back through the streets of the other direction', () => {
  // The way back first goes about 222 m north, so after 500 m the phone is some 278 m along the
  // northern street.
  const { point } = advance([LINE, BACK], { way: 0, alongMeters: LENGTH }, 500);
  expect(point.lat).toBeCloseTo(9.762);
});
