import { act, screen, waitFor } from 'expo-router/testing-library';
import { Text } from 'react-native';

import type { Service } from '@/backend/service';
import { signIn } from '@/backend/testing/people';
import { passengerQueries } from '@/core/data/queryClient';
import { notificationsControls } from '@/device/notifications/index.simulated';
import { resetPhone } from '@/device/simulated/phone';
import { startLocalService } from '@/testing/localService';
import { openScreen } from '@/testing/openScreen';

import { QueryProvider } from '../QueryProvider';
import { NotificationCenterBridge } from './NotificationCenterBridge';
import { useUnreadNotifications } from './useUnreadNotifications';

let service: Service;
beforeAll(async () => {
  service = await startLocalService({ devLevers: true });
});
afterAll(() => {
  passengerQueries.clear(); // its timers would outlive the tests
  return service.stop();
});
beforeEach(resetPhone);

const Unread = () => <Text>{`Sin leer: ${useUnreadNotifications().unreadCount}`}</Text>;
const Screen = () => (
  <QueryProvider>
    <NotificationCenterBridge />
    <Unread />
  </QueryProvider>
);

test('what arrives is counted at once, and read when it is tapped', async () => {
  const { signIn: enter } = await openScreen('passenger', Screen, { neighbours: [] });
  await enter('pasajera@example.com');
  const passenger = await signIn(service, 'pasajera');
  const before = await passenger.call('GET', '/client/notifications');
  const unread = before.data.filter((row: { readAt: string | null }) => !row.readAt).length;
  await screen.findByText(`Sin leer: ${unread}`);

  await fetch(`${service.url}/dev/notices`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({
      email: 'pasajera@example.com',
      type: 'INFO',
      title: 'Aviso',
      message: 'Hoy hay más unidades.',
    }),
  });
  const rows = (await passenger.call('GET', '/client/notifications')).data;
  const data = { targetMode: 'PASSENGER', notificationId: rows[0].id };
  let id = '';
  act(() => {
    id = notificationsControls.receive({ title: 'Aviso', body: 'Hoy hay más unidades.', data });
  });
  await screen.findByText(`Sin leer: ${unread + 1}`);
  expect(notificationsControls.badge()).toBe(unread + 1);

  act(() => notificationsControls.tap(id));
  await screen.findByText(`Sin leer: ${unread}`);
  await waitFor(() => expect(notificationsControls.badge()).toBe(unread));
});
