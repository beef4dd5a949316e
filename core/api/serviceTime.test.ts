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

/** Receives an answer that took `wayMs`, from a service whose clock is `aheadMs` ahead. */
function hear(aheadMs: number, wayMs = 100) {
  const sentAt = Date.now();
  jest.setSystemTime(sentAt + wayMs);
  time.learnServiceTime(new Date(Date.now() - wayMs / 2 + aheadMs).toUTCString(), sentAt);
}
const aheadSeconds = () => (time.serviceNow() - Date.now()) / 1000;

test('a correct clock is left alone', () => {
  expect(aheadSeconds()).toBe(0);
  hear(0);
  hear(400, 20_000);
  expect(aheadSeconds()).toBe(0);
});

test.each([[120_000], [-120_000]])('a clock that is off by %s ms is corrected', (off) => {
  hear(off);
  expect(Math.abs(aheadSeconds() - off / 1000)).toBeLessThan(1.2);
  // Slow answers are too imprecise to change anything.
  hear(off, 30_000);
  expect(Math.abs(aheadSeconds() - off / 1000)).toBeLessThan(1.2);
});

test("after the phone's clock has been set, the next answer corrects the difference", () => {
  hear(120_000);
  jest.setSystemTime(Date.now() + 120_000);
  hear(0);
  expect(Math.abs(aheadSeconds())).toBeLessThan(1.2);
});

test('an answer without a readable date changes nothing', () => {
  time.learnServiceTime(null, Date.now());
  time.learnServiceTime('soon', Date.now());
  expect(aheadSeconds()).toBe(0);
});

test("setting the phone's clock back doesn't change the service's time, and listeners are called", () => {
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
