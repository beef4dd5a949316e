import { nextSignalChange, isVisibleTrackingUnit, trackingSignal } from './trackingSignal';
import type { SignalledUnit, TrackingSignal } from './trackingSignal';

const NOW = Date.parse('2026-05-04T12:00:00Z');
const seen = (seconds: number) => new Date(NOW - seconds * 1000).toISOString();
const HERE = { lat: 9.75, lng: -63.17 };

test.each<[string, SignalledUnit, TrackingSignal]>([
  ['a paused unit, whatever its fix', { status: 'PAUSED', lastSeenAt: seen(1) }, 'OFFLINE_SIGNAL'],
  ['an old fix, whatever the service says', { signal: 'LIVE', lastSeenAt: seen(95) }, 'STALE'],
  ['a fix that is just young enough', { signal: 'LIVE', lastSeenAt: seen(90) }, 'LIVE'],
  ['a silent unit', { status: 'ACTIVE', lastSeenAt: seen(301) }, 'OFFLINE_SIGNAL'],
  ['a fresh fix after a lost signal', { signal: 'OFFLINE_SIGNAL', lastSeenAt: seen(30) }, 'LIVE'],
  ['a lost signal without any fix', { signal: 'OFFLINE_SIGNAL' }, 'OFFLINE_SIGNAL'],
  ['a fix and nothing else', { lastSeenAt: seen(5) }, 'NO_SIGNAL'],
  ['a status in lower case', { status: 'active', lastSeenAt: seen(5) }, 'NO_SIGNAL'],
  ['a fix from a clock that is ahead', { status: 'ACTIVE', lastSeenAt: seen(-60) }, 'LIVE'],
])('the signal for %s', (_name, unit, expected) => {
  expect(trackingSignal(unit, NOW)).toBe(expected);
  const isShown = expected === 'LIVE' || expected === 'STALE';
  expect(isVisibleTrackingUnit({ ...HERE, ...unit }, NOW)).toBe(isShown);
  expect(isVisibleTrackingUnit({ ...unit, lng: 1 }, NOW)).toBe(false);
});

test('a unit’s signal changes exactly when predicted', () => {
  const unit = { status: 'ACTIVE', lastSeenAt: seen(10) };
  const staleAt = nextSignalChange(unit, NOW) ?? 0;
  expect([trackingSignal(unit, staleAt - 1), trackingSignal(unit, staleAt)]).toEqual([
    'LIVE',
    'STALE',
  ]);
  const silentAt = nextSignalChange(unit, staleAt) ?? 0;
  expect([trackingSignal(unit, silentAt - 1), trackingSignal(unit, silentAt)]).toEqual([
    'STALE',
    'OFFLINE_SIGNAL',
  ]);
  expect(nextSignalChange(unit, silentAt)).toBeNull();
});
