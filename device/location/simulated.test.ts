import { resetPhone } from '@/device/simulated/phone';

import { location, locationControls } from './index.simulated';
import type { Fix } from './types';

beforeEach(resetPhone);

test('the system asks twice at most, and remembers the answers', async () => {
  locationControls.answerPermission('deny');
  expect(await location.requestForegroundPermission()).toEqual({
    granted: false,
    canAskAgain: true,
    precise: false,
  });
  locationControls.answerPermission('deny');
  const blocked = { granted: false, canAskAgain: false, precise: false };
  expect(await location.requestForegroundPermission()).toEqual(blocked);
  expect(await location.requestForegroundPermission()).toEqual(blocked);
  expect(locationControls.promptsShown().foreground).toBe(2);
  await expect(location.currentFix('high')).rejects.toThrow('Not authorized');
});

test('a watch follows the phone until it is stopped', async () => {
  jest.useFakeTimers();
  await location.requestForegroundPermission();
  const seen: Fix[] = [];
  const stop = await location.watch(
    { accuracy: 'high', intervalMs: 1000, distanceMeters: 3 },
    (fix) => seen.push(fix),
  );
  await jest.advanceTimersByTimeAsync(1000);
  await locationControls.moveTo({ latitude: 9.76, longitude: -63.17, speed: 7 });
  stop();
  await locationControls.moveTo({ latitude: 9.77, longitude: -63.17 });
  await jest.advanceTimersByTimeAsync(60_000);
  expect(seen.map(({ latitude, speed }) => [latitude, speed])).toEqual([
    [9.7509, 0],
    [9.76, 7],
  ]);
  jest.useRealTimers();
});
