import type { Reading } from '@/core/location/watchReadings';
import { distanceMeters } from '@/domain/geometry';
import type { JourneyCandidate } from '@/domain/journeys';

import { isInstructionFollowed, INSTRUCTIONS } from './instructions';
import {
  canOperateWeb,
  matchesWebSession,
  safeWebStop,
  validWebFix,
  visibleCandidates,
  withSpeed,
} from './rules';
import type { WebState } from './state';

const now = Date.parse('2026-01-05T12:00:00Z');
const fix = (changes: Partial<Reading> = {}, ageMs = 0): Reading => ({
  lat: 9.75,
  lng: -63.18,
  speed: 0,
  accuracy: 10,
  capturedAt: new Date(now - ageMs).toISOString(),
  ...changes,
});

test.each<[string, Reading | null, boolean, boolean]>([
  ['that is missing isn’t valid', null, false, false],
  ['at a standstill is valid, and lets passengers get on and off', fix(), true, true],
  ['at 5 km/h is valid, and lets passengers get on and off', fix({ speed: 5 / 3.6 }), true, true],
  [
    'at a slightly higher speed is valid, but doesn’t let passengers get on or off',
    fix({ speed: 1.4 }),
    true,
    false,
  ],
  [
    'without a speed is valid, but doesn’t let passengers get on or off',
    fix({ speed: undefined }),
    true,
    false,
  ],
  [
    'with an accuracy of 100 m is valid, but doesn’t let passengers get on or off',
    fix({ accuracy: 100 }),
    true,
    false,
  ],
  ['with a worse accuracy isn’t valid', fix({ accuracy: 100.5 }), false, false],
  ['from 20 s ago is valid, and lets passengers get on and off', fix({}, 20_000), true, true],
  ['from more than 20 s ago isn’t valid', fix({}, 20_001), false, false],
  ['from 2 s ahead is valid, and lets passengers get on and off', fix({}, -2000), true, true],
  ['from more than 2 s ahead isn’t valid', fix({}, -2001), false, false],
])('a position %s', (_name, given, isValid, isStop) => {
  expect([validWebFix(given, now), safeWebStop(given, now)]).toEqual([isValid, isStop]);
});

test('the request for a better position disappears once there is one, even while driving', () => {
  const state = { message: INSTRUCTIONS.position, nowMs: now } as WebState;
  const isMet = (accuracy: number) =>
    isInstructionFollowed({ ...state, fix: fix({ accuracy, speed: 9 }) });
  expect([isMet(80), isMet(20)]).toEqual([false, true]);
});

test('a page stops operating 20 s after the last accepted position or the last refresh', () => {
  const check = {
    locked: true,
    visible: true,
    online: true,
    owned: true,
    fix: fix(),
    publishedAt: now - 20_000,
    loadedAt: now - 20_000,
  };
  expect(canOperateWeb(check, now)).toBe(true);
  expect(canOperateWeb({ ...check, publishedAt: now - 20_001 }, now)).toBe(false);
  expect(canOperateWeb({ ...check, loadedAt: 0 }, now)).toBe(false);
  expect([matchesWebSession('', ''), matchesWebSession('a', 'a')]).toEqual([false, true]);
});

test('if the device reports no speed, it is calculated from the positions of the last seconds', () => {
  const silent = { speed: undefined };
  // The unit stands still, but each position is off by a few metres.
  const before = [9, 0, 6, 2, 7, 0, 8].map((north, second) =>
    fix({ ...silent, lat: 9.75 + north / 111_195 }, 7000 - second * 1000),
  );
  expect(withSpeed(fix(silent), before, distanceMeters).speed).toBeCloseTo(6 / 5, 1);
  expect(withSpeed(fix({ speed: 9 }), before, distanceMeters).speed).toBe(9);
  expect(withSpeed(fix(silent), before.slice(3), distanceMeters).speed).toBeUndefined();
});

test('open offers are shown once, in the service’s order, and no more than twelve', () => {
  const offer = (requestId: string, pickupEtaMinutes: number, changes = {}) =>
    ({ requestId, pickupEtaMinutes, ...changes }) as JourneyCandidate;
  const soon = new Date(now + 1).toISOString();
  const shown = visibleCandidates(
    [
      offer('ahead', 9),
      offer('passed', 2, { expiresAt: soon }),
      offer('ahead', 1),
      offer('over', 1, { expiresAt: new Date(now).toISOString() }),
      offer('unclear', 1, { recommendedUntil: 'mañana' }),
      offer('nowhere', -1),
    ],
    now,
  );
  expect(shown.map(({ requestId, pickupEtaMinutes }) => [requestId, pickupEtaMinutes])).toEqual([
    ['ahead', 9],
    ['passed', 2],
  ]);
  const many = Array.from({ length: 13 }, (_none, index) => offer(`${index}`, index));
  expect(visibleCandidates(many, now)).toHaveLength(12);
});
