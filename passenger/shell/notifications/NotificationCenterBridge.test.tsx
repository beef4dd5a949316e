/*
 * Runs the bridge inside an opened screen against a test service and simulated notifications. The
 * first test follows a notice from its arrival to the tap that marks it as read, and the second
 * follows the badge through signing out. Both the text on the screen and the badge are checked,
 * since they are updated separately.
 */
import { act, fireEvent, screen, waitFor } from 'expo-router/testing-library';
import { Text } from 'react-native';

import { signIn } from '@/backend/testing/people';
import { useAuth } from '@/core/session/AuthProvider';
import { notificationsControls } from '@/device/notifications/index.simulated';
import { useUnreadNotifications } from '@/passenger/kit/useUnreadNotifications';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { NotificationCenterBridge } from './NotificationCenterBridge';

const service = serviceInTests({ devLevers: true });

/**
 * Puts the count on the screen as text, so that a test can wait for an exact number.
 */
const Unread = () => <Text>{`Sin leer: ${useUnreadNotifications().unreadCount}`}</Text>;
/**
 * The bridge is mounted only while someone is signed in, as its effects belong to an account.
 * After signing out, it is gone and can't clear the badge itself.
 */
function Screen() {
  const { user, signOut } = useAuth();
  return (
    <>
      {user && <NotificationCenterBridge />}
      <Unread />
      <Text onPress={() => void signOut()}>Salir</Text>
    </>
  );
}

test('a new notification is counted at once, and marked as read when it is tapped', async () => {
  await openScreen('passenger/(tabs)/index', Screen, { as: 'pasajera@example.com' });
  const passenger = await signIn(service, 'pasajera');
  // The starting count is taken from the service, so the test doesn't depend on how many notices
  // the test data holds.
  const before = await passenger.call('GET', '/client/notifications');
  const unread = before.data.filter((row: { readAt: string | null }) => !row.readAt).length;
  await screen.findByText(`Sin leer: ${unread}`);

  // The notice must exist in the service before the push is simulated, because the push only makes
  // the app ask again.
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
  // Takes the first row as the new notice, so this relies on the service listing the newest first.
  const rows = (await passenger.call('GET', '/client/notifications')).data;
  // The bridge ignores data that doesn't resolve to the passenger's mode.
  const data = { targetMode: 'PASSENGER', notificationId: rows[0].id };
  let id = '';
  act(() => {
    id = notificationsControls.receive({ title: 'Aviso', body: 'Hoy hay más unidades.', data });
  });
  // With 2 unread notices before, for example, the text and the badge must now both show 3.
  await screen.findByText(`Sin leer: ${unread + 1}`);
  expect(notificationsControls.badge()).toBe(unread + 1);

  act(() => notificationsControls.tap(id));
  await screen.findByText(`Sin leer: ${unread}`);
  // The badge follows in an effect after the new count is drawn, so it may lag behind the text.
  await waitFor(() => expect(notificationsControls.badge()).toBe(unread));
});

test('signing out clears the badge on the app’s icon', async () => {
  const account = service.world.accounts.find('pasajera@example.com')!;
  const notice = { type: 'service-notice', account, kind: 'INFO', title: '', message: '' } as const;
  // Raised before the screen opens, so that the badge first rises above 0; otherwise the final 0
  // would prove nothing.
  service.world.raise(notice);
  await openScreen('passenger/(tabs)/index', Screen, { as: 'pasajera@example.com' });
  await waitFor(() => expect(notificationsControls.badge()).toBeGreaterThan(0));
  fireEvent.press(screen.getByText('Salir'));
  await waitFor(() => expect(notificationsControls.badge()).toBe(0));
});
