import { act, fireEvent, screen, waitFor } from 'expo-router/testing-library';

import { startUnit } from '@/backend/units/units';
import { setBiometricLoginEnabled } from '@/core/session/biometrics';
import { biometricsControls } from '@/device/biometrics/index.simulated';
import { keyboardControls } from '@/device/keyboard/index.simulated';
import { systemAlertControls } from '@/device/system-alert/index.simulated';
import { DEMO_PASSWORD } from '@/testing/localService';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { Login } from './Login';

const service = serviceInTests();

let path: () => string;
let leadsTo: (path: string) => Promise<void>;

async function openLogin(as?: string) {
  const opened = await openScreen('login', Login, { as, neighbours: ['home', 'application'] });
  ({ path, leadsTo } = opened);
  return opened;
}

const pause = (ms: number) => act(() => new Promise((resolve) => void setTimeout(resolve, ms)));

function submit(credential: string, password: string) {
  fireEvent.changeText(screen.getByPlaceholderText('Correo o teléfono'), credential);
  fireEvent.changeText(screen.getByPlaceholderText('Contraseña'), password);
  fireEvent.press(screen.getByLabelText('Entrar a Kelto'));
}

/** Answers the offer of the fingerprint. Until then the form stays, although the account is signed in already. */
async function answerOffer(answer: string) {
  await waitFor(() => expect(systemAlertControls.shown()?.title).toBe('Activa huella digital'));
  await pause(50);
  expect(path()).toBe('/login');
  await act(async () => systemAlertControls.press(answer));
}

test.each([
  ['   ', 'kelto-demo'],
  ['mixta@example.com', '12345'],
])('"%s" with "%s" is not worth a request', async (credential, password) => {
  await openLogin();
  const before = service.faults.calls('/auth/login');
  submit(credential, password);
  await screen.findByText('Ingresa tu correo o teléfono y una contraseña válida.');
  expect(service.faults.calls('/auth/login')).toBe(before);
});

test.each([
  ['mixta@example.com', '/home'],
  ['pasajera@example.com', '/application'],
])('%s signs in once and lands on %s', async (email, destination) => {
  await openLogin();
  const before = service.faults.calls('/auth/login');
  submit(` ${email} `, DEMO_PASSWORD);
  fireEvent(screen.getByPlaceholderText('Contraseña'), 'submitEditing');
  await answerOffer('Ahora no');
  await leadsTo(destination);
  expect(service.faults.calls('/auth/login')).toBe(before + 1);
  expect(biometricsControls.prompts()).toEqual([]);
});

test('a failure stays on the screen, and the next try starts afresh', async () => {
  await openLogin();
  submit('mixta@example.com', 'equivocada');
  await screen.findByText('Correo, teléfono o contraseña incorrectos.');

  service.faults.next('/auth/me', { status: 500, message: 'Hoy no.' });
  submit('mixta@example.com', DEMO_PASSWORD);
  await answerOffer('Ahora no');
  await screen.findByText('Hoy no.');
  await pause(50);
  expect(path()).toBe('/login');

  // The last try has signed the driver in. While their unit is at work nobody else gets in, but they do.
  const unit = service.world.units.get('unidad-mixta')!;
  startUnit(service.world, unit, 'trayecto-t-01', { lat: 9.7431, lng: -63.1779 });
  submit('pasajera@example.com', DEMO_PASSWORD);
  await screen.findByText('Finaliza el recorrido antes de cerrar sesión.');
  submit('mixta@example.com', DEMO_PASSWORD);
  await leadsTo('/home');
});

test('an account that is signed in already never stays on the form', async () => {
  const { signIn } = await openLogin();
  await signIn('mixta@example.com');
  await leadsTo('/home');
});

test('a locked phone opens with the finger', async () => {
  await setBiometricLoginEnabled(true);
  biometricsControls.answerNext('user_cancel');
  await openLogin('mixta@example.com');
  await waitFor(() => expect(biometricsControls.prompts()).toHaveLength(1));
  submit('', '');
  await screen.findByText(/^Ingresa tu correo/);
  biometricsControls.answerNext('lockout');
  fireEvent.press(screen.getByLabelText('Entrar con huella'));
  await waitFor(() => expect(screen.queryByText(/^Ingresa tu correo/)).not.toBeOnTheScreen());
  screen.getByText(/bloque/);
  fireEvent.press(screen.getByLabelText('Entrar con huella'));
  await leadsTo('/home');
});

test('while somebody writes, the form is all there is, and comes back whole', async () => {
  await openLogin();
  const link = () => screen.queryByText('¿Quieres viajar? Cambiar a pasajero');
  const field = screen.getByPlaceholderText('Contraseña');
  fireEvent(field, 'focus');
  expect(link()).toBeNull();
  act(() => keyboardControls.show());
  act(() => keyboardControls.hide());
  expect(link()).toBeTruthy();

  // A hardware keyboard never reports that it is hidden: only the focus tells that somebody has stopped writing.
  fireEvent(field, 'focus');
  fireEvent(field, 'blur');
  expect(link()).toBeNull();
  await waitFor(() => expect(link()).toBeTruthy());
});

test('a slow press on the button ends where it began', async () => {
  await openLogin();
  const field = screen.getByPlaceholderText('Contraseña');
  fireEvent(field, 'focus');
  fireEvent(screen.getByLabelText('Entrar a Kelto'), 'pressIn');
  fireEvent(field, 'blur');
  await pause(600);
  expect(screen.queryByText('¿Quieres viajar? Cambiar a pasajero')).toBeNull();
  fireEvent(screen.getByLabelText('Entrar a Kelto'), 'pressOut');
  await screen.findByText('¿Quieres viajar? Cambiar a pasajero');
});
