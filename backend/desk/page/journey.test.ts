import { distanceMeters, lengthMeters } from '@/domain/geometry';

import { advance } from './journey';

// East, then north: about 1095 m and 1112 m.
const LINE = [
  { lat: 9.75, lng: -63.18 },
  { lat: 9.75, lng: -63.17 },
  { lat: 9.76, lng: -63.17 },
];
const LENGTH = lengthMeters(LINE);

test('a moving phone follows the line with the right heading, and turns round at its ends', () => {
  const start = { alongMeters: 0, direction: 1 } as const;
  const onFirstLeg = advance(LINE, start, 500);
  expect(distanceMeters(LINE[0]!, onFirstLeg.point)).toBeCloseTo(500, 0);
  expect(onFirstLeg.heading).toBeCloseTo(90);
  expect(advance(LINE, onFirstLeg.course, 1000).heading).toBeCloseTo(0);

  const onWayBack = advance(LINE, onFirstLeg.course, LENGTH);
  expect(onWayBack.course).toEqual({ alongMeters: expect.closeTo(LENGTH - 500), direction: -1 });
  expect(onWayBack.heading).toBeCloseTo(180);

  const onceMore = advance(LINE, onWayBack.course, LENGTH);
  expect(onceMore.course).toEqual({ alongMeters: expect.closeTo(500), direction: 1 });
});
