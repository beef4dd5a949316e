import { waitFor } from '@testing-library/react-native';

import { passengerKeys } from '@/core/data/keys';
import { passengerQueries } from '@/core/data/queryClient';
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
