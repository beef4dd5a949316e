import { appStateControls } from '@/device/app-state/index.simulated';
import { resetPhone } from '@/device/simulated/phone';
import { freshContext } from '@/device/simulated/scriptContext';

import type * as Capability from './index.simulated';
import { notifications, notificationsControls } from './index.simulated';

const PUSH = { title: 'Tu Kelto llegó', body: 'Te espera.', data: { type: 'DRIVER_ARRIVED' } };

beforeEach(resetPhone);
afterEach(() => appStateControls.set('active'));

test('a tap on what came while the app was closed is there when it starts', async () => {
  await notifications.requestPermission();
  appStateControls.set('background');
  const received = jest.fn();
  notifications.onReceived(received);
  notificationsControls.tap(notificationsControls.receive(PUSH));
  expect(received).not.toHaveBeenCalled();
  expect(notificationsControls.shown()).toEqual([]);

  const app = freshContext(() => require('./index.simulated') as typeof Capability);
  expect(await app.notifications.lastTap()).toMatchObject({
    isDefaultAction: true,
    notification: PUSH,
  });
  await app.notifications.clearLastTap();
  expect(await notifications.lastTap()).toBeNull();
});

test('an open app hears of a push, and shows it only when it has asked for that', async () => {
  await notifications.requestPermission();
  const received = jest.fn();
  notifications.onReceived(received);
  notificationsControls.receive(PUSH);
  expect(notificationsControls.shown()).toEqual([]);
  notifications.presentInForeground();
  notificationsControls.receive(PUSH);
  expect(notificationsControls.shown()).toHaveLength(1);
  notificationsControls.setPermission('denied');
  notificationsControls.receive(PUSH);
  expect(notificationsControls.shown()).toHaveLength(1);
  expect(received).toHaveBeenCalledTimes(3);
});
