import { router, Stack, useGlobalSearchParams, usePathname } from 'expo-router';
import { act, renderRouter } from 'expo-router/testing-library';

import { WEB_PUSH_OWNER_KEY } from '@/core/storage/keys';
import { webPush, webPushControls } from '@/device/web-push/index.simulated';
import type { SessionUser } from '@/domain/session';

import { KeltoPushNavigationBridge } from './KeltoPushNavigationBridge';

const mockResync = jest.fn();
let mockUser: SessionUser | null;
jest.mock('@/core/session/AuthProvider', () => ({
  useAuth: () => ({ user: mockUser, loading: false }),
}));
jest.mock('@/driver/dispatch/realtime/KeltoDriverRealtimeProvider', () => ({
  useKeltoDriverRealtime: () => ({ resync: mockResync }),
}));

const both = { id: '7', role: 'CLIENT', status: 'ACTIVE', capabilities: { driver: true } };
const rider = { id: '7', role: 'CLIENT', status: 'ACTIVE' };
const SCREENS = [
  'home',
  'agenda',
  'operation',
  'passenger/(tabs)/routes',
  'passenger/(tabs)/profile/scheduled-rides',
  'passenger/quick-request',
];

beforeEach(() => {
  webPushControls.set({ worker: 'active', permission: 'granted' });
  webPush.storage.setItem(WEB_PUSH_OWNER_KEY, '7');
  mockResync.mockClear();
});

function open(user: SessionUser, path: string) {
  mockUser = user;
  let current = '';
  const Layout = () => {
    const { rate } = useGlobalSearchParams();
    current = usePathname() + (rate ? `?rate=${rate}` : '');
    return (
      <>
        <Stack />
        <KeltoPushNavigationBridge />
      </>
    );
  };
  const screens = Object.fromEntries(SCREENS.map((name) => [name, () => null]));
  renderRouter({ _layout: Layout, ...screens }, { initialUrl: path });
  return () => current;
}

function tell(message: { targetMode: string; interaction: string; actionPath?: string }) {
  const payload = { userId: '7', type: 'X', title: '', body: '', ...message };
  act(() => webPushControls.post({ kind: 'KELTO_WEB_PUSH', payload }));
}

test.each([
  // user, path, mode, interaction, leads to, resyncs
  [both, '/operation', 'driver', 'opened', '/operation', true],
  [both, '/agenda', 'driver', 'opened', '/home', true],
  [both, '/agenda', 'driver', 'received', '/agenda', true],
  [both, '/passenger/routes', 'driver', 'opened', '/home', false],
  [rider, '/agenda', 'driver', 'opened', '/agenda', false],
  [both, '/home', 'passenger', 'opened', '/passenger/routes', false],
  [both, '/home', 'passenger', 'received', '/home', false],
  [both, '/operation', 'passenger', 'opened', '/operation', false],
  [rider, '/passenger/quick-request', 'passenger', 'opened', '/passenger/quick-request', false],
  [{ ...both, id: '8' }, '/agenda', 'driver', 'opened', '/agenda', false],
])(
  '%j on %s: a message for a %s that is %s leads to %s',
  (user, path, targetMode, interaction, to, resyncs) => {
    const current = open(user as SessionUser, path);
    tell({ targetMode, interaction });
    expect(current()).toBe(to);
    expect(mockResync).toHaveBeenCalledTimes(resyncs ? 1 : 0);
  },
);

test.each(['/passenger/routes', '/passenger/quick-request'])(
  'the notification about a finished trip asks for its rating on %s',
  (path) => {
    const current = open(rider as SessionUser, path);
    const actionPath = '/passenger/(tabs)/routes?rate=viaje-1';
    tell({ targetMode: 'passenger', interaction: 'opened', actionPath });
    expect(current()).toBe(`${path}?rate=viaje-1`);
  },
);

test.each(['/home', '/passenger/routes'])(
  'the notification about a reservation opens the reservations from %s',
  (path) => {
    const current = open(both as SessionUser, path);
    const actionPath = '/passenger/(tabs)/profile/scheduled-rides?reservation=r-1';
    tell({ targetMode: 'passenger', interaction: 'opened', actionPath });
    expect(current()).toBe('/passenger/profile/scheduled-rides');
  },
);

test('from the driver’s home, the user can go back to a ride that they were planning', () => {
  const current = open(both as SessionUser, '/passenger/routes');
  tell({ targetMode: 'driver', interaction: 'opened' });
  act(() => router.back());
  expect(current()).toBe('/passenger/routes');
});
