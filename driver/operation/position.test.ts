import type { UnitOperation } from '@/domain/journeys';

import type { ActionTools } from './actionTools';
import { followDriving } from './position';
import { createOperationStore } from './state';

test('in slow traffic, the screen doesn’t switch back and forth', () => {
  jest.useFakeTimers();
  const store = createOperationStore('unidad-mixta');
  const end = followDriving({ store, set: store.setState } as unknown as ActionTools);
  const seconds = (...speeds: number[]) =>
    speeds.map((speed) => {
      store.setState({ fix: { lat: 9.75, lng: -63.18, speed, capturedAt: '' } });
      jest.advanceTimersByTime(1000);
      return store.getState().isDriving;
    });

  // The last speed that the service received counts until the phone reports its own.
  store.setState({ operation: { unit: { speed: 5 } } as UnitOperation });
  expect(store.getState().isDriving).toBe(true);
  expect(seconds(0)).toEqual([false]);
  jest.advanceTimersByTime(5000);
  expect(seconds(9, 9, 9, 9).at(-1)).toBe(true);

  expect(seconds(9, 0, 0, 1, 0)).toEqual([true, true, true, false, false]);
  expect(seconds(1, 2, 1, 2, 1)).not.toContain(true);
  expect(seconds(8, 8, 8)).toEqual([false, false, true]);
  end();
  jest.useRealTimers();
});
