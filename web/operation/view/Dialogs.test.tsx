import { act, screen } from 'expo-router/testing-library';

import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { createWebOperation } from '../operation';
import { OperationContext } from './context';
import { Dialogs } from './Dialogs';

serviceInTests();

test('the unpaid trips don’t cover another screen that a notification has opened', async () => {
  const operation = createWebOperation({ owner: 'cuenta-mixta', hasPhoto: true });
  const Page = () => (
    <OperationContext value={operation}>
      <Dialogs />
    </OperationContext>
  );
  await openScreen('operation', Page, { as: 'mixta@example.com' });
  await act(async () => {
    operation.focus(true);
    operation.actions.openUnpaid(true);
  });
  await screen.findByText('Pagos pendientes');
  await act(async () => operation.focus(false));
  expect(screen.queryByText('Pagos pendientes')).toBeNull();
});
