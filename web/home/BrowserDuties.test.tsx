import { act } from '@testing-library/react-native';
import { renderRouter } from 'expo-router/testing-library';

import { WEB_PUSH_OWNER_KEY } from '@/core/storage/keys';
import { webPush, webPushControls } from '@/device/web-push/index.simulated';
import { createHomeStore } from '@/driver/home/work/homeStore';

import { BrowserDuties } from './BrowserDuties';
import { browserWays } from './browserWays';

let mockChannel: { event: object | null; connected: boolean };
jest.mock('@/driver/dispatch/realtime/KeltoDriverRealtimeProvider', () => ({
  useKeltoDriverRealtime: () => mockChannel,
}));

const news = (receivedAt: number) => ({ type: 'PASSENGER_ASSIGNED', payload: {}, receivedAt });

function openHome() {
  const home = createHomeStore(browserWays);
  renderRouter(
    { home: () => <BrowserDuties home={home} /> },
    {
      initialUrl: '/home',
    },
  );
  return () => home.getState().pushAlerts.map(({ title }) => title);
}

test('a passenger who is assigned now is listed once, an earlier one isn’t', () => {
  mockChannel = { event: news(performance.now() - 1000), connected: true };
  expect(openHome()()).toEqual([]);
  mockChannel = { event: news(performance.now() + 1000), connected: true };
  expect(openHome()()).toEqual(['Pasajero asignado']);
  mockChannel = { event: news(performance.now() + 1000), connected: false };
  expect(openHome()()).toEqual([]);
});

test('a message that is opened is not listed again', () => {
  mockChannel = { event: null, connected: false };
  webPushControls.set({ worker: 'active', permission: 'granted' });
  webPush.storage.setItem(WEB_PUSH_OWNER_KEY, '7');
  const titles = openHome();
  const payload = { userId: '7', targetMode: 'driver', type: 'X', title: 'Parada', body: '' };
  for (const interaction of ['received', 'opened']) {
    const message = { ...payload, interaction };
    act(() => webPushControls.post({ kind: 'KELTO_WEB_PUSH', payload: message }));
  }
  expect(titles()).toEqual(['Parada']);
});
