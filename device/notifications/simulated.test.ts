import { appStateControls } from '@/device/app-state/index.simulated';
import { app } from '@/device/simulated/app';
import { resetPhone } from '@/device/simulated/phone';
import { freshContext } from '@/device/simulated/scriptContext';

import type * as Capability from './index.simulated';
import { notifications, notificationsControls } from './index.simulated';

const PUSH = { title: 'Tu Kelto llegó', body: 'Te espera.', data: { type: 'DRIVER_ARRIVED' } };

beforeEach(resetPhone);
afterEach(() => appStateControls.set('active'));

test('the tap that opened the app is there at each start, until the user closes the app', async () => {
  await notifications.requestPermission();
  appStateControls.set('background');
  const received = jest.fn();
  notifications.onReceived(received);
  notificationsControls.tap(notificationsControls.receive(PUSH));
  expect(received).not.toHaveBeenCalled();
  expect(notificationsControls.shown()).toEqual([]);

  const start = () => freshContext(() => require('./index.simulated') as typeof Capability);
  const tap = { isDefaultAction: true, notification: PUSH };
  const run = start();
  expect(await run.notifications.lastTap()).toMatchObject(tap);
  await run.notifications.clearLastTap();
  expect(await run.notifications.lastTap()).toBeNull();
  expect(await start().notifications.lastTap()).toMatchObject(tap);
  app.close();
  expect(await start().notifications.lastTap()).toBeNull();
});

test('an open app receives a push, but shows it only if it has asked for that', async () => {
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
