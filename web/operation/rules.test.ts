import type { Reading } from '@/core/location/watchReadings';
import { distanceMeters } from '@/domain/geometry';
import type { JourneyCandidate } from '@/domain/journeys';

import { isPleaMet, PLEAS } from './pleas';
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
  ['none', null, false, false],
  ['standing', fix(), true, true],
  ['at 5 km/h', fix({ speed: 5 / 3.6 }), true, true],
  ['a little faster', fix({ speed: 1.4 }), true, false],
  ['without a speed', fix({ speed: undefined }), true, false],
  ['good enough to be sent only', fix({ accuracy: 100 }), true, false],
  ['too vague', fix({ accuracy: 100.5 }), false, false],
  ['just young enough', fix({}, 20_000), true, true],
  ['too old', fix({}, 20_001), false, false],
  ['a little ahead', fix({}, -2000), true, true],
  ['from the future', fix({}, -2001), false, false],
])('a position %s: may be used, and lets passengers on', (_name, given, isValid, isStop) => {
  expect([validWebFix(given, now), safeWebStop(given, now)]).toEqual([isValid, isStop]);
});

test('who drives on with a precise position isn’t asked for one any more', () => {
  const state = { message: PLEAS.position, nowMs: now } as WebState;
  const isMet = (accuracy: number) => isPleaMet({ ...state, fix: fix({ accuracy, speed: 9 }) });
  expect([isMet(80), isMet(20)]).toEqual([false, true]);
});

test('a page stops operating by itself, 20 s after the last word from either side', () => {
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

test('where the device tells no speed, the places of the last five seconds do', () => {
  const silent = { speed: undefined };
  // Standing, with a receiver that is a few metres off, each time elsewhere.
  const before = [9, 0, 6, 2, 7, 0, 8].map((north, second) =>
    fix({ ...silent, lat: 9.75 + north / 111_195 }, 7000 - second * 1000),
  );
  expect(withSpeed(fix(silent), before, distanceMeters).speed).toBeCloseTo(6 / 5, 1);
  expect(withSpeed(fix({ speed: 9 }), before, distanceMeters).speed).toBe(9);
  expect(withSpeed(fix(silent), before.slice(3), distanceMeters).speed).toBeUndefined();
});

test('offers that stand come once, in the service’s order, and no more than twelve', () => {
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
