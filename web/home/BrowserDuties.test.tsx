import { act } from '@testing-library/react-native';
import { renderRouter } from 'expo-router/testing-library';
import type * as React from 'react';

import { WEB_PUSH_OWNER_KEY } from '@/core/storage/keys';
import { webPush, webPushControls } from '@/device/web-push/index.simulated';
import { createHomeStore } from '@/driver/home/work/homeStore';

import { BrowserDuties } from './BrowserDuties';
import { browserWays } from './browserWays';

interface Channel {
  event: { type: string; payload: object; receivedAt: number } | null;
  connected: boolean;
}
let mockFirst: Channel;
let mockTell: (now: Channel) => void;
jest.mock('@/driver/dispatch/realtime/KeltoDriverRealtimeProvider', () => {
  const { useState } = jest.requireActual<typeof React>('react');
  return {
    useKeltoDriverRealtime() {
      const [channel, setChannel] = useState(mockFirst);
      mockTell = setChannel;
      return channel;
    },
  };
});

const news = () => ({ type: 'PASSENGER_ASSIGNED', payload: {}, receivedAt: Date.now() });

function openHome() {
  const home = createHomeStore(browserWays);
  renderRouter(
    { home: () => <BrowserDuties data={{ user: null, active: false, unit: null }} home={home} /> },
    {
      initialUrl: '/home',
    },
  );
  return () => home.getState().pushAlerts.map(({ title }) => title);
}

test('a newly assigned passenger is listed once, and an earlier one isn’t', () => {
  mockFirst = { event: news(), connected: true };
  const titles = openHome();
  expect(titles()).toEqual([]);
  const event = news();
  act(() => mockTell({ event, connected: false }));
  expect(titles()).toEqual([]);
  act(() => mockTell({ event, connected: true }));
  act(() => mockTell({ event, connected: false }));
  act(() => mockTell({ event, connected: true }));
  expect(titles()).toEqual(['Pasajero asignado']);
});

test('an opened message isn’t listed a second time', () => {
  mockFirst = { event: null, connected: false };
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
