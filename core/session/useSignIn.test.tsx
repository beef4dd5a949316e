/*
 * Mounts a small form around the sign-in hook and checks where the user lands and which messages
 * appear. The service and the biometric sensor are simulated, so a test queues a fault or a sensor
 * answer first, then opens the screen and taps. The two mocks stand for the app's dialogs and are
 * shared by the tests, so they are reset before each one.
 */
import { router } from 'expo-router';
import { act, fireEvent, screen, waitFor } from 'expo-router/testing-library';
import { Text } from 'react-native';

import { api } from '@/core/api/client';
import { biometricsControls } from '@/device/biometrics/index.simulated';
import { DEMO_PASSWORD } from '@/testing/localService';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { setBiometricLoginEnabled } from './biometrics';
import { useSignIn } from './useSignIn';

const EMAIL = 'mixta@example.com';
const service = serviceInTests();
const wantsBiometrics = jest.fn<Promise<boolean>, [string]>();
const showAlert = jest.fn();
beforeEach(() => {
  // The reset also drops the mock's answer, so the default "no" has to be set again after it.
  wantsBiometrics.mockReset().mockResolvedValue(false);
  showAlert.mockReset();
});

function Form() {
  const { error, signInWithPassword, signInWithBiometrics } = useSignIn({
    // Calls the service before navigating, so a test reaches `/home` only if that call succeeds
    // after the sign-in.
    onSignedIn: () => api('/auth/me').then(() => router.replace('/home')),
    onAlreadySignedIn: () => router.replace('/agenda'),
    askToEnableBiometrics: wantsBiometrics,
    showAlert,
  });
  const account = { credential: EMAIL, password: DEMO_PASSWORD, role: 'DRIVER' } as const;
  return (
    <>
      <Text onPress={() => void signInWithPassword(account, 'No pudimos entrar.')}>Entrar</Text>
      <Text onPress={() => void signInWithBiometrics()}>Huella</Text>
      <Text>{error}</Text>
    </>
  );
}

const open = (as?: string) =>
  openScreen('login', Form, { as, neighbours: ['home', 'agenda', 'mode'] });
const press = (text: string) => fireEvent.press(screen.getByText(text));
/**
 * Waits inside `act`, so that React applies the updates that arrive in the meantime.
 */
const pause = (ms: number) => act(() => new Promise((resolve) => void setTimeout(resolve, ms)));

test('two taps sign in once, and the next screen waits for the answer about biometrics', async () => {
  // The promise below replaces this placeholder at once, so the test decides when the question is
  // answered.
  let answer: (wanted: boolean) => void = () => {};
  wantsBiometrics.mockReturnValue(new Promise((resolve) => (answer = resolve)));
  const { path, leadsTo } = await open();
  press('Entrar');
  press('Entrar');
  await waitFor(() => expect(wantsBiometrics).toHaveBeenCalled());
  // Gives a premature navigation time to happen; without the wait, the next check would prove
  // little.
  await pause(50);
  expect(path()).toBe('/login');
  await act(async () => answer(false));
  await leadsTo('/home');
  expect(service.faults.calls('/auth/login')).toBe(1);
  expect(biometricsControls.prompts()).toEqual([]);
});

test('a user can sign in even if switching on biometrics fails', async () => {
  wantsBiometrics.mockResolvedValue(true);
  biometricsControls.answerNext('lockout');
  const { leadsTo } = await open();
  press('Entrar');
  await leadsTo('/home');
  expect(showAlert).toHaveBeenCalledWith('No pudimos activar la biometría', expect.any(String));
});

test('a failure is shown, and disappears with the next try', async () => {
  service.faults.next('/auth/login', { status: 500, message: 'Hoy no.', delayMs: 20 });
  const { leadsTo } = await open();
  press('Entrar');
  await screen.findByText('Hoy no.');
  press('Entrar');
  // Checked without waiting: the old message must go on the tap, not when the second answer
  // arrives.
  expect(screen.queryByText('Hoy no.')).toBeNull();
  await leadsTo('/home');
});

test('a user who leaves the screen during a slow sign-in is not brought back', async () => {
  service.faults.next('/auth/login', { delayMs: 200 });
  const { path } = await open();
  press('Entrar');
  act(() => router.replace('/mode'));
  // The answer is delayed by 200 ms, so after 500 ms a wrong redirect would have shown.
  await pause(500);
  expect(path()).toBe('/mode');
  expect(wantsBiometrics).not.toHaveBeenCalled();
});

test('a user who is already signed in is sent to their own screen', async () => {
  const { leadsTo } = await open(EMAIL);
  await leadsTo('/agenda');
});

test('a locked phone prompts once by itself; only cancelling that prompt shows no message', async () => {
  // Must be set before the screen opens, because the start reads this flag to decide whether to
  // lock.
  await setBiometricLoginEnabled(true);
  biometricsControls.answerNext('user_cancel');
  const { leadsTo } = await open(EMAIL);
  await waitFor(() => expect(biometricsControls.prompts()).toHaveLength(1));
  await pause(500);
  expect(biometricsControls.prompts()).toHaveLength(1);
  expect(screen.queryByText('Ingreso biométrico cancelado.')).toBeNull();

  // The same cancellation as before, but now after a tap, so the message must appear. Cancelling
  // leaves the refresh token stored, which lets the last tap succeed.
  biometricsControls.answerNext('user_cancel');
  press('Huella');
  await screen.findByText('Ingreso biométrico cancelado.');
  press('Huella');
  await leadsTo('/home');
});
