/*
 * Checks the shared query cache through a small screen that shows the profile name of the
 * signed-in account, with a local service started once for the file. The tests cover a change of
 * account, a lost connection and the rule for retries.
 */
import { useQuery } from '@tanstack/react-query';
import { act, screen, waitFor } from 'expo-router/testing-library';
import { Text } from 'react-native';

import type { Service } from '@/backend/service';
import { api } from '@/core/api/passengerApi';
import { useAuth } from '@/core/session/AuthProvider';
import { reachabilityControls } from '@/device/reachability/index.simulated';
import { resetPhone } from '@/device/simulated/phone';
import { startLocalService } from '@/testing/localService';
import { openScreen } from '@/testing/openScreen';

import { queryCache, QueryProvider, shouldRetry } from './queryCache';

let service: Service;
beforeAll(async () => {
  service = await startLocalService();
});
afterAll(() => {
  queryCache.clear(); // its timers would outlive the tests
  return service.stop();
});
beforeEach(() => {
  resetPhone();
  service.faults.clear();
});

/**
 * Until the name arrives it shows the fetch status, such as "paused" when offline. The tests tell
 * the two apart by the space in a name.
 */
function Name() {
  const { data, fetchStatus } = useQuery({
    queryKey: ['profile'],
    queryFn: () => api<{ name: string }>('/client/profile'),
  });
  return <Text>{data?.name ?? fetchStatus}</Text>;
}
const Screen = () => <QueryProvider>{useAuth().user && <Name />}</QueryProvider>;

test("the next account never sees the former one's answers", async () => {
  const { signIn } = await openScreen('passenger', Screen, { neighbours: [] });
  await signIn('pasajera@example.com');
  const former = await screen.findByText(/\s/);
  const name = String(former.props.children);

  // Holds back the second answer, so that a name left in the cache would show up in the meantime.
  service.faults.always('/client/profile', { delayMs: 300 });
  await signIn('mixta@example.com');
  expect(screen.queryByText(name)).toBeNull();
  await waitFor(() => expect(screen.queryByText(/\s/)).not.toBeNull());
  expect(screen.queryByText(name)).toBeNull();
});

test('a question that is asked without a connection waits for it', async () => {
  const { signIn } = await openScreen('passenger', Screen, { neighbours: [] });
  await signIn('sinfoto@example.com');
  await screen.findByText(/\s/);
  const before = service.faults.calls('/client/profile');
  // Null means that the reachability is unknown, which counts as offline.
  act(() => reachabilityControls.set(null));
  await signIn('sinunidad@example.com');
  await screen.findByText('paused');
  expect(service.faults.calls('/client/profile')).toBe(before);
  act(() => reachabilityControls.set(true));
  await screen.findByText(/\s/);
});

// A missing status counts as 0, like a request that got no answer. For 503, one failure is below
// the limit of two and allows another try; two failures don't.
test.each([
  [404, 0, false],
  [408, 0, false],
  [429, 0, false],
  [0, 0, true],
  [503, 1, true],
  [503, 2, false],
  [undefined, 0, true],
])('after status %s and %i failures another try: %s', (status, failures, expected) => {
  expect(shouldRetry(failures, { status })).toBe(expected);
});
