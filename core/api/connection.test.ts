import { appStateControls } from '@/device/app-state/index.simulated';
import { reachabilityControls } from '@/device/reachability/index.simulated';

import { clearOnReconnect, CONNECTION_TEXTS, reportConnection } from './connection';

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

test('only connection errors disappear when the connection returns, after enough time to read them', () => {
  const [connection, zones, action, refusal] = [jest.fn(), jest.fn(), jest.fn(), jest.fn()];
  reportConnection(false);
  const ends = [
    clearOnReconnect(CONNECTION_TEXTS.none, connection),
    clearOnReconnect(`Zonas operativas: ${CONNECTION_TEXTS.slow}`, zones),
    clearOnReconnect('Necesitas conexión para marcar la llegada.', action),
    clearOnReconnect('Tu saldo no alcanza.', refusal),
  ];
  jest.advanceTimersByTime(60_000);
  expect(connection).not.toHaveBeenCalled();
  reportConnection(true);
  jest.advanceTimersByTime(0);
  expect(connection).toHaveBeenCalledTimes(1);
  expect(zones).toHaveBeenCalledTimes(1);
  expect(action).toHaveBeenCalledTimes(1);
  expect(refusal).not.toHaveBeenCalled();
  ends.forEach((end) => end?.());

  // Even if the connection returns at once, the text stays long enough to be read.
  const short = jest.fn();
  const end = clearOnReconnect(CONNECTION_TEXTS.none, short);
  jest.advanceTimersByTime(4000);
  expect(short).not.toHaveBeenCalled();
  // The time in a pocket doesn't count.
  appStateControls.set('background');
  jest.advanceTimersByTime(60_000);
  appStateControls.set('active');
  jest.advanceTimersByTime(4000);
  expect(short).not.toHaveBeenCalled();
  jest.advanceTimersByTime(1000);
  expect(short).toHaveBeenCalled();
  end?.();
});

test('a page that sends no calls learns from the phone that the connection is back', () => {
  const clear = jest.fn();
  reportConnection(false);
  const end = clearOnReconnect(CONNECTION_TEXTS.none, clear);
  reachabilityControls.set(false);
  jest.advanceTimersByTime(10_000);
  expect(clear).not.toHaveBeenCalled();
  reachabilityControls.set(true);
  jest.advanceTimersByTime(0);
  expect(clear).toHaveBeenCalled();
  end?.();
});
