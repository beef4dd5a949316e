import { fireEvent, screen, waitFor, within } from '@testing-library/react-native';
import { ScrollView } from 'react-native';

import { openScreen } from '@/testing/openScreen';
import { standAlong } from '@/testing/passengerPlan';
import { serviceInTests } from '@/testing/serviceInTests';
import { ROUTE, workingUnit, ZONE_ID } from '@/testing/workingUnit';

import { AutomaticRequest } from './AutomaticRequest';

const service = serviceInTests();

test('a choice that removes the price makes the list ignore taps while it moves', async () => {
  workingUnit(service);
  await standAlong(1500);
  await openScreen('passenger/automatic-request', AutomaticRequest, {
    as: 'pasajera@example.com',
    params: { routeId: ROUTE.id, targetZoneId: ZONE_ID, payment: 'USD_CASH' },
  });
  fireEvent.press(await screen.findByRole('button', { name: 'Buscar Kelto' }));
  await screen.findByRole('button', { name: 'Confirmar viaje' });
  const list = within(screen.UNSAFE_getByType(ScrollView));
  const shield = () => list.queryByTestId('first-moment', { includeHiddenElements: true });
  await waitFor(() => expect(shield()).not.toBeOnTheScreen());
  fireEvent.press(screen.getByRole('radio', { name: '2 puestos' }));
  expect(shield()).toBeTruthy();
});
