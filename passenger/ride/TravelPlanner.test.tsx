import { router } from 'expo-router';
import { act, screen, waitFor } from 'expo-router/testing-library';

import { passengerKeys } from '@/core/data/keys';
import { passengerQueries } from '@/core/data/queryClient';
import { pause } from '@/core/tools/pause';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { TravelPlanner } from './TravelPlanner';

const service = serviceInTests();

test('a balance that a slow line kept back is asked for again: without it nobody could pay by balance', async () => {
  service.faults.always('/client/access-wallet', { status: 408 });
  await openScreen('passenger/routes', () => <TravelPlanner />, { as: 'pasajera@example.com' });
  const wallet = () => passengerQueries.getQueryState(passengerKeys.accessWallet);
  await waitFor(() => expect(wallet()?.status).toBe('error'));
  service.faults.clear();
  await waitFor(() => expect(wallet()?.data).toBeDefined(), { timeout: 8000 });
});

test('the places are untouchable for a moment whenever the tab is opened: the second tap was for another list', async () => {
  const shield = () => screen.queryByTestId('first-moment', { includeHiddenElements: true });
  await openScreen('passenger/routes', () => <TravelPlanner />, {
    as: 'pasajera@example.com',
    neighbours: ['passenger/profile'],
  });
  await screen.findByText('Trabajo');
  await waitFor(() => expect(shield()).toBeNull());
  act(() => router.push('/passenger/profile'));
  await act(() => pause(1000));
  act(() => router.back());
  expect(shield()).toBeTruthy();
});
