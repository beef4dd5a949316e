import { act, renderHook } from '@testing-library/react-native';

import { appStateControls } from '@/device/app-state/index.simulated';
import { locationControls } from '@/device/location/index.simulated';
import { resetPhone } from '@/device/simulated/phone';

import { usePassengerPlace } from './usePassengerPlace';

jest.mock('expo-router', () => ({ useIsFocused: () => true }));
jest.mock('@/passenger/maps/resolvePlaceLabel', () => ({ resolvePlaceLabel: async () => 'Aquí' }));

const HOME = { latitude: 9.75, longitude: -63.17 };
const FAR = { latitude: 9.777, longitude: -63.17, accuracy: 1500 };
const pass = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms));

beforeEach(() => {
  jest.useFakeTimers();
  resetPhone();
  locationControls.setPermission('granted', 'denied');
});
afterEach(() => jest.useRealTimers());

/** Opens the home, and waits until it has found the passenger. */
async function open() {
  await locationControls.moveTo(HOME);
  const centred: object[] = [];
  const centre = (position: object) => void centred.push(position);
  const { result } = renderHook(() => usePassengerPlace(centre));
  await pass(1000);
  expect(centred).toEqual([HOME]);
  return { centred, place: () => result.current.place };
}

test('a moment in another app neither moves the map nor makes the position inaccurate', async () => {
  const { centred, place } = await open();
  const comeBackAt = async (there: typeof HOME) => {
    act(() => appStateControls.set('background'));
    await locationControls.moveTo(there);
    await pass(500);
    act(() => appStateControls.set('active'));
    await pass(1000);
    return place().position;
  };
  expect(await comeBackAt(FAR)).toEqual(HOME);
  const near = { ...HOME, latitude: 9.7505 };
  expect(await comeBackAt(near)).toEqual(near);
  expect(centred).toHaveLength(1);
});

test('after some minutes, the home searches again, even if only an inaccurate position is left', async () => {
  const { centred, place } = await open();
  await locationControls.moveTo(FAR);
  await pass(240_000);
  expect(place()).toMatchObject({
    position: { latitude: FAR.latitude },
    location: { accuracy: 1500 },
  });
  locationControls.failNext();
  await pass(240_000);
  expect(place().location.status).toBe('ready');
  locationControls.setServicesEnabled(false);
  await pass(240_000);
  expect(place().location.status).toBe('disabled');
  expect(centred).toHaveLength(1);
});
