import type * as ServiceTime from './serviceTime';

const NOON = Date.parse('2026-01-05T12:00:00Z');
let time: typeof ServiceTime;

beforeEach(() => {
  jest.useFakeTimers({ now: NOON });
  jest.isolateModules(() => {
    time = require('./serviceTime');
  });
});
afterEach(() => jest.useRealTimers());

/** An answer of a service whose clock is so far ahead, after so long on its way. */
function hear(aheadMs: number, wayMs = 100) {
  const sentAt = Date.now();
  jest.setSystemTime(sentAt + wayMs);
  time.learnServiceTime(new Date(Date.now() - wayMs / 2 + aheadMs).toUTCString(), sentAt);
}
const aheadSeconds = () => (time.serviceNow() - Date.now()) / 1000;

test('a clock that is right stays untouched', () => {
  expect(aheadSeconds()).toBe(0);
  hear(0);
  hear(400, 20_000);
  expect(aheadSeconds()).toBe(0);
});

test.each([[120_000], [-120_000]])('a clock that is off by %s ms is made good', (off) => {
  hear(off);
  expect(Math.abs(aheadSeconds() - off / 1000)).toBeLessThan(1.2);
  // Slow answers say little and change nothing.
  hear(off, 30_000);
  expect(Math.abs(aheadSeconds() - off / 1000)).toBeLessThan(1.2);
});

test('a clock that is set meanwhile is followed with the next answer', () => {
  hear(120_000);
  jest.setSystemTime(Date.now() + 120_000);
  hear(0);
  expect(Math.abs(aheadSeconds())).toBeLessThan(1.2);
});

test('an answer without a readable date teaches nothing', () => {
  time.learnServiceTime(null, Date.now());
  time.learnServiceTime('soon', Date.now());
  expect(aheadSeconds()).toBe(0);
});

test('a clock that is put back changes nothing, and everybody hears of it', () => {
  const hears = jest.fn();
  time.onClockPutBack(hears);
  hear(120_000);
  const before = time.serviceNow();
  jest.setSystemTime(Date.now() - 3_600_000);
  expect(time.serviceNow()).toBe(before);
  jest.advanceTimersByTime(1000);
  expect(time.serviceNow()).toBe(before + 1000);
  expect(hears).toHaveBeenCalledTimes(1);
});
