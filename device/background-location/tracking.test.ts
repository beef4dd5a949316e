import { locationControls } from '@/device/location/index.simulated';
import type { Fix } from '@/device/location/types';
import type * as Store from '@/device/plain-store/index.simulated';
import { plainStore } from '@/device/plain-store/index.simulated';
import { resetPhone } from '@/device/simulated/phone';
import { freshContext } from '@/device/simulated/scriptContext';

import type * as Capability from './index.simulated';
import { backgroundLocation, backgroundLocationControls } from './index.simulated';
import type { LocationBatch } from './types';

const OPTIONS = {
  intervalMs: 8000,
  distanceMeters: 15,
  notice: { title: 'Kelto en recorrido', body: '', color: '#B6F000' },
};
const METERS = 1 / 111_195;
const north = (meters: number) => ({ latitude: 9.75 + meters * METERS, longitude: -63.17 });

beforeEach(() => {
  jest.useFakeTimers();
  resetPhone();
  locationControls.setPermission('granted', 'granted');
});

test('updates respect their interval and distance, and end when they are stopped', async () => {
  const seen: Fix[] = [];
  backgroundLocation.defineTask('paced', async (batch) => {
    if ('fixes' in batch) seen.push(...batch.fixes);
  });
  await locationControls.moveTo(north(0));
  await backgroundLocation.start('paced', OPTIONS);
  await jest.advanceTimersByTimeAsync(1000);
  expect(seen).toHaveLength(1);

  await locationControls.moveTo(north(14));
  await jest.advanceTimersByTimeAsync(10_000);
  expect(seen).toHaveLength(1);

  await locationControls.moveTo(north(20));
  await locationControls.moveTo(north(60));
  expect(seen).toHaveLength(2);
  await jest.advanceTimersByTimeAsync(8000);
  expect(seen.map(({ latitude }) => latitude)).toEqual([0, 20, 60].map((m) => north(m).latitude));

  await locationControls.moveTo(north(200));
  await backgroundLocation.stop('paced');
  await jest.advanceTimersByTimeAsync(60_000);
  expect(seen).toHaveLength(3);
});

test('a restarted app finds the updates running, and can handle them with the stored data alone', async () => {
  await backgroundLocation.start('tracking', OPTIONS);
  await plainStore.setItem('unit', 'KV-12');

  const app = freshContext(() => {
    const { backgroundLocation, backgroundLocationControls } =
      require('./index.simulated') as typeof Capability;
    const { plainStore } = require('@/device/plain-store') as typeof Store;
    backgroundLocation.defineTask('tracking', async (batch: LocationBatch) => {
      const unit = await plainStore.getItem('unit');
      await plainStore.setItem('posted', `${unit} ${'fixes' in batch ? batch.fixes.length : 0}`);
    });
    return { backgroundLocation, backgroundLocationControls };
  });

  expect(await app.backgroundLocation.hasStarted('tracking')).toBe(true);
  await app.backgroundLocationControls.deliver('tracking', { fixes: [] });
  expect(await plainStore.getItem('posted')).toBe('KV-12 0');
  // The first run never defined this task.
  await expect(backgroundLocationControls.deliver('tracking', { fixes: [] })).rejects.toThrow();
});
