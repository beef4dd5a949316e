import { router } from 'expo-router';
import { act, fireEvent, screen, waitFor } from 'expo-router/testing-library';

import { passengerKeys } from '@/core/data/keys';
import { passengerQueries } from '@/core/data/queryClient';
import { pause } from '@/core/tools/pause';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { TravelPlanner } from './TravelPlanner';

const service = serviceInTests();

test('the balance and the active ride are read again after a failure, without a tap', async () => {
  // Nobody can pay from the balance until it is known.
  service.faults.always('/client/access-wallet', { status: 408 });
  service.faults.always('/client/ride-requests/active', { status: 408 });
  await openScreen('passenger/routes', () => <TravelPlanner />, { as: 'pasajera@example.com' });
  const { accessWallet, activeRide } = passengerKeys;
  const are = (status: string) => () => {
    for (const queryKey of [accessWallet, activeRide]) {
      expect(passengerQueries.getQueryState(queryKey)?.status).toBe(status);
    }
  };
  await waitFor(are('error'));
  service.faults.clear();
  await waitFor(are('success'), { timeout: 8000 });
});

const shield = () => screen.queryByTestId('first-moment', { includeHiddenElements: true });

test('the list of places ignores taps for a moment each time the tab is opened', async () => {
  await openScreen('passenger/routes', () => <TravelPlanner />, {
    as: 'pasajera@example.com',
    neighbours: ['passenger/profile'],
  });
  await screen.findByText('Trabajo');
  await waitFor(() => expect(shield()).not.toBeOnTheScreen());
  act(() => router.push('/passenger/profile'));
  await act(() => pause(1000));
  act(() => router.back());
  expect(shield()).toBeTruthy();
});

test('correcting the destination keeps its field, so that the keyboard stays open', async () => {
  await openScreen('passenger/routes', () => <TravelPlanner />, { as: 'pasajera@example.com' });
  fireEvent.press(await screen.findByText('Universidad'));
  await screen.findByText('Revisa tu ruta');
  const field = screen.getByLabelText('Destino');
  fireEvent.changeText(field, 'h');
  await screen.findByText('¿A dónde vas?');
  expect(screen.getByLabelText('Destino')).toBe(field);
});

test('a second tap on “Borrar destino” doesn’t choose the place that has moved there', async () => {
  await openScreen('passenger/routes', () => <TravelPlanner />, { as: 'pasajera@example.com' });
  fireEvent.press(await screen.findByText('Universidad'));
  await screen.findByText('Revisa tu ruta');
  await waitFor(() => expect(shield()).not.toBeOnTheScreen());
  fireEvent.press(screen.getByLabelText('Borrar destino'));
  await screen.findByText('¿A dónde vas?');
  expect(shield()).toBeTruthy();
});
