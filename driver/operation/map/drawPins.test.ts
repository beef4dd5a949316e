import type { MapController, MapMarker } from '@/device/navigation-map/types';

import { createPinWriter } from './drawPins';
import { createQueue } from './queue';

test('a pin is written once, and again when a new route may have removed it', async () => {
  jest.useFakeTimers();
  const addMarker = jest.fn(async ({ id }: MapMarker) => id);
  const show = createPinWriter(
    { addMarker } as Partial<MapController> as MapController,
    createQueue(),
  );
  const pin = { id: 'a', position: { latitude: 9.75, longitude: -63.18 }, title: '', snippet: '' };
  const writes = async (routeEpoch: number) => {
    show([pin], routeEpoch);
    await jest.advanceTimersByTimeAsync(500);
    return addMarker.mock.calls.length;
  };
  expect(await writes(1)).toBe(1);
  expect(await writes(1)).toBe(1);
  expect(await writes(2)).toBe(2);
});
