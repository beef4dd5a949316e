import { location } from '@/device/location';
import { locationControls } from '@/device/location/index.simulated';
import { resetPhone } from '@/device/simulated/phone';

import { watchReadings } from './watchReadings';

test('positions arrive once location is switched on, and the phone asks for that only once', async () => {
  jest.useFakeTimers();
  resetPhone();
  locationControls.setPermission('granted', 'granted');
  locationControls.setServicesEnabled(false);
  // While location is off, each try may make the phone ask the user to switch it on.
  const tries = jest.spyOn(location, 'watch');
  const [take, onUnavailable] = [jest.fn(), jest.fn()];
  const stop = watchReadings(take, undefined, onUnavailable);
  await jest.advanceTimersByTimeAsync(60_000);
  expect(tries).toHaveBeenCalledTimes(1);
  expect(onUnavailable).toHaveBeenCalledTimes(1);

  locationControls.setServicesEnabled(true);
  await jest.advanceTimersByTimeAsync(6000);
  expect(take).toHaveBeenCalled();
  stop();
  jest.useRealTimers();
});
