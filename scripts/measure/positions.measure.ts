/*
 * Replays one hour of simulated driving and one of standing still through the driver's background
 * location task, and counts the calls that reach `/driver/location` on a local service. The
 * session is stored and the unit started before tracking begins, so the task starts signed in and
 * on a running trip. Each reading is one second of fake time. Both counts go to a JSON file as
 * `driving` and `parked`.
 */
import { writeFileSync } from 'node:fs';

import { signIn } from '@/backend/testing/people';
import { startUnit } from '@/backend/units/units';
import { LOCATION_TASK, startBackgroundTracking } from '@/core/location/driverTracking';
import { REFRESH_TOKEN_KEY, TOKEN_KEY } from '@/core/storage/keys';
import { setStoredItem } from '@/core/storage/secureItems';
import { backgroundLocation } from '@/device/background-location';
import { locationControls } from '@/device/location/index.simulated';
import { startLocalService } from '@/testing/localService';

import { drive, park } from './track';

/** Counts the positions that the driver's background task really sends, where they arrive. */
test('an hour on the road and an hour at the kerb', async () => {
  const service = await startLocalService();
  const unit = service.world.units.get('unidad-mixta');
  if (!unit?.routeId) throw new Error('The unit has no trayecto.');
  const { token, refreshToken } = await signIn(service, 'mixta');
  await setStoredItem(TOKEN_KEY, token);
  await setStoredItem(REFRESH_TOKEN_KEY, refreshToken);
  locationControls.setPermission('granted', 'granted');

  // Connections continue in real time.
  jest.useFakeTimers({ doNotFake: ['nextTick', 'setImmediate', 'clearImmediate'] });
  const sent = () => service.faults.calls('/driver/location');
  // Counts by difference, because the service's call counter keeps growing: if it stood at 400
  // before the hour and 430 after, the hour sent 30.
  async function hourOf(readings: ReturnType<typeof drive>) {
    const before = sent();
    for (const reading of readings) {
      await locationControls.moveTo(reading);
      await jest.advanceTimersByTimeAsync(1000);
    }
    return sent() - before;
  }

  const [driving, parked] = [drive(), park()];
  const start = { lat: driving[0]?.latitude ?? 0, lng: driving[0]?.longitude ?? 0 };
  startUnit(service.world, unit, unit.routeId, { ...start, capturedAt: service.clock.iso() });
  await startBackgroundTracking(unit.id);
  // The hours run one after the other, in this order, so the parked hour continues the same
  // tracking session.
  const messages = { driving: await hourOf(driving), parked: await hourOf(parked) };

  // A task that had given up would send few positions, too.
  expect(await backgroundLocation.hasStarted(LOCATION_TASK)).toBe(true);
  writeFileSync(process.env.MEASURED_POSITIONS ?? '', JSON.stringify(messages));
  jest.useRealTimers();
  await service.stop();
}, 120_000);
