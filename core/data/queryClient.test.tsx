import { useMutation } from '@tanstack/react-query';
import { router } from 'expo-router';
import { act, fireEvent, screen, waitFor } from 'expo-router/testing-library';
import { Text } from 'react-native';

import { api } from '@/core/api/client';
import { serviceNow } from '@/core/api/serviceTime';
import { useAuth } from '@/core/session/AuthProvider';
import { appStateControls } from '@/device/app-state/index.simulated';
import { reachabilityControls } from '@/device/reachability/index.simulated';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { askNow } from './askNow';
import { driverQueries, passengerQueries, shouldRetry } from './queryClient';
import { useScreenQuery } from './useScreenQuery';

const PATH = '/client/profile';

const service = serviceInTests();

const asked = () => service.faults.calls(PATH);

function Profile({ everyMs }: { everyMs?: number }) {
  const question = {
    queryKey: ['profile'],
    queryFn: () => api<{ name: string }>(PATH),
    refetchInterval: everyMs,
    staleTime: 0,
  };
  const { data, fetchStatus } = useScreenQuery(question, driverQueries);
  const save = useMutation({ mutationFn: () => api(PATH, { method: 'PATCH' }) }, driverQueries);
  return (
    <>
      <Text>{data?.name ?? fetchStatus}</Text>
      <Text onPress={() => save.mutate()}>{`Guardar: ${save.status}`}</Text>
    </>
  );
}
const Screen = () => useAuth().user && <Profile />;
const PollingScreen = () => <Profile everyMs={50} />;
const name = () => screen.findByText(/^[^:]+ [^:]+$/);

test("the next account never sees the previous one's answers, on either side", async () => {
  const { signIn } = await openScreen('home', Screen);
  await signIn('pasajera@example.com');
  const former = String((await name()).props.children);
  passengerQueries.setQueryData(['profile'], former);

  service.faults.always(PATH, { delayMs: 300 });
  await signIn('mixta@example.com');
  expect(passengerQueries.getQueryData(['profile'])).toBeUndefined();
  expect(screen.queryByText(former)).toBeNull();
  await name();
  expect(screen.queryByText(former)).toBeNull();
});

test('an answer that an action has read isn’t kept for the next account', async () => {
  const { signIn } = await openScreen('home', Screen);
  await signIn('pasajera@example.com');
  passengerQueries.setQueryData(['balance'], 0);
  const askLate = async () => {
    await signIn('mixta@example.com');
    return 25;
  };
  expect(await askNow(passengerQueries, ['balance'], askLate)).toBe(25);
  expect(passengerQueries.getQueryData(['balance'])).toBeUndefined();
});

test('after the phone’s clock was put back, everything is read again', async () => {
  const { signIn } = await openScreen('home', Screen);
  await signIn('pasajera@example.com');
  await name();
  const before = asked();
  const now = Date.now.bind(Date);
  const clock = jest.spyOn(Date, 'now').mockImplementation(() => now() - 3_600_000);
  serviceNow();
  await waitFor(() => expect(asked()).toBe(before + 1));
  clock.mockRestore();
});

test('without a connection a query waits, while an action fails at once and isn’t repeated', async () => {
  const { signIn } = await openScreen('home', Screen);
  await signIn('sinfoto@example.com');
  await name();
  act(() => reachabilityControls.set(null));
  const before = asked();
  await signIn('sinunidad@example.com');
  await screen.findByText('paused');
  expect(asked()).toBe(before);

  act(() => reachabilityControls.set(false));
  fireEvent.press(screen.getByText('Guardar: idle'));
  await screen.findByText('Guardar: error');
  act(() => reachabilityControls.set(true));
  await name();
  expect(asked()).toBe(before + 1);
});

test('polling pauses while the screen is covered or the app is in the background', async () => {
  await openScreen('home', PollingScreen, { as: 'sinfoto@example.com', neighbours: ['agenda'] });
  const goesOn = async () => {
    const before = asked();
    await waitFor(() => expect(asked()).toBeGreaterThan(before + 2));
  };
  const rests = async () => {
    await act(() => pause(100)); // what is on its way arrives
    const before = asked();
    await act(() => pause(300));
    expect(asked()).toBe(before);
  };
  await goesOn();
  act(() => router.push('/agenda'));
  await rests();
  act(() => router.back());
  await goesOn();
  act(() => appStateControls.set('background'));
  await rests();
  act(() => appStateControls.set('active'));
  await goesOn();
});

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

test.each([
  [404, 0, false],
  [408, 0, false],
  [429, 0, false],
  [0, 0, true],
  [503, 1, true],
  [503, 2, false],
  [undefined, 0, true],
])(
  'after status %s and %i failures, the query is tried again: %s',
  (status, failures, expected) => {
    expect(shouldRetry(failures, { status })).toBe(expected);
  },
);
