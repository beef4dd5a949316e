import { reachabilityControls } from '@/device/reachability/index.simulated';

import { clearWithLine, LINE_TEXTS, reportLine } from './line';

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

test('why a call failed goes with the line’s return, once it has been read, and no other message does', () => {
  const [line, zones, deed, refusal] = [jest.fn(), jest.fn(), jest.fn(), jest.fn()];
  reportLine(false);
  const ends = [
    clearWithLine(LINE_TEXTS.none, line),
    clearWithLine(`Zonas operativas: ${LINE_TEXTS.slow}`, zones),
    clearWithLine('Necesitas conexión para marcar la llegada.', deed),
    clearWithLine('Tu saldo no alcanza.', refusal),
  ];
  jest.advanceTimersByTime(60_000);
  expect(line).not.toHaveBeenCalled();
  reportLine(true);
  jest.advanceTimersByTime(0);
  expect(line).toHaveBeenCalledTimes(1);
  expect(zones).toHaveBeenCalledTimes(1);
  expect(deed).toHaveBeenCalledTimes(1);
  expect(refusal).not.toHaveBeenCalled();
  ends.forEach((end) => end?.());

  // The line was back at once, but the text stays until it could be read.
  const short = jest.fn();
  const end = clearWithLine(LINE_TEXTS.none, short);
  jest.advanceTimersByTime(4000);
  expect(short).not.toHaveBeenCalled();
  jest.advanceTimersByTime(1000);
  expect(short).toHaveBeenCalled();
  end?.();
});

test('a page that asks nothing by itself hears of the line from the phone', () => {
  const clear = jest.fn();
  reportLine(false);
  const end = clearWithLine(LINE_TEXTS.none, clear);
  reachabilityControls.set(false);
  jest.advanceTimersByTime(10_000);
  expect(clear).not.toHaveBeenCalled();
  reachabilityControls.set(true);
  jest.advanceTimersByTime(0);
  expect(clear).toHaveBeenCalled();
  end?.();
});
