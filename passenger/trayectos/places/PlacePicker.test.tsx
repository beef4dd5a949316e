import { router, useGlobalSearchParams } from 'expo-router';
import { act, fireEvent, screen, waitFor } from 'expo-router/testing-library';
import type { ReactNode } from 'react';

import { mapControls } from '@/device/map/MemoryMap';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { PlacePicker } from './PlacePicker';
import { type PickerParams, placeReturn } from './placeReturn';

const service = serviceInTests();
const LOOK_UP = '/maps/reverse';
const NEAR = { latitude: 9.7457, longitude: -63.1832, latitudeDelta: 0.02, longitudeDelta: 0.02 };

const address = { params: {} };
function Frame({ children }: { children: ReactNode }) {
  address.params = useGlobalSearchParams();
  return children;
}

async function open(given: PickerParams) {
  const app = await openScreen('passenger/(tabs)/place-picker', PlacePicker, {
    as: 'pasajera@example.com',
    neighbours: ['passenger/(tabs)/index', 'passenger/(tabs)/routes/index'],
    Frame,
  });
  act(() => router.setParams(given));
  await waitFor(() => expect(mapControls.region()).not.toBeNull());
  return app;
}
const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));

test('the point under the pin at the press is returned once, with its name', async () => {
  const { leadsTo } = await open({ returnTo: 'routes', lat: '9.76', lng: '-63.17' });
  expect(mapControls.region()).toMatchObject({ latitude: 9.76, longitude: -63.17 });
  service.faults.next(LOOK_UP, { delayMs: 300 });
  act(() => mapControls.drag({ ...NEAR, latitude: 9.7 }));
  // Press the button while the map is still gliding after a swipe.
  act(() => mapControls.swipe(NEAR));
  press('Usar este destino');
  press('Ubicando punto…');
  await waitFor(() => expect(service.faults.calls(LOOK_UP)).toBe(1));
  act(() => mapControls.drag({ ...NEAR, latitude: 9.8 }));
  await leadsTo('/passenger/routes');
  expect(address.params).toEqual({
    destinationMapLat: '9.7457',
    destinationMapLng: '-63.1832',
    destinationMapLabel: 'Centro, Calle Monagas',
    mapPicked: expect.stringMatching(/^destination/),
  });
  expect(service.faults.calls(LOOK_UP)).toBe(1);
});

test('the picker doesn’t navigate once the passenger has left it', async () => {
  const { leadsTo, path } = await open({ returnTo: 'routes', mode: 'origin' });
  service.faults.next(LOOK_UP, { delayMs: 300 });
  press('Usar este punto de recogida');
  act(() => router.navigate('/passenger/(tabs)'));
  await leadsTo('/passenger');
  await act(() => new Promise((resolve) => setTimeout(resolve, 500)));
  expect(path()).toBe('/passenger');
});

const POINT = { latitude: 9.75, longitude: -63.1 };

test.each<[PickerParams, object]>([
  [
    { mode: 'ORIGIN', returnTo: 'home' },
    {
      pathname: '/passenger/(tabs)',
      params: { destination: 'Plaza', destinationLat: '9.75', destinationLng: '-63.1' },
    },
  ],
  [
    { mode: ['origin'], returnTo: 'scheduled', otherLat: '', otherLng: '' },
    {
      pathname: '/passenger/(tabs)/profile/scheduled-rides',
      params: {
        originLat: '9.75',
        originLng: '-63.1',
        originLabel: 'Plaza',
        mapPicked: expect.stringMatching(/^origin \d+$/),
      },
    },
  ],
  [
    { returnTo: 'routes', otherLat: '9.70', otherLng: '-63.2', otherLabel: '7XJ8+F2' },
    {
      pathname: '/passenger/(tabs)/routes',
      params: {
        destinationMapLat: '9.75',
        destinationMapLng: '-63.1',
        destinationMapLabel: 'Plaza',
        originMapLat: '9.70',
        originMapLng: '-63.2',
        originMapLabel: 'Punto de recogida',
        mapPicked: expect.stringMatching(/^destination \d+$/),
      },
    },
  ],
])('the chosen point returns to the right screen for %j', (given, target) => {
  expect(placeReturn(given, POINT, 'Plaza')).toEqual(target);
});
