/*
 * Opens the driver's sign-in form against the service and simulated devices, and follows sign-ins
 * from the typed text to the screen they end on. Requests are counted and made to fail through the
 * service's faults. Tests call openLogin first, because it sets the shared path and leadsTo. After
 * a first sign-in with a password, answerOffer has to reply before the form gives way. The last
 * two tests look only at how the layout reacts to focus, keyboard and presses.
 */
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

/**
 * Opens the form, with the session of an account if one is given. The neighbours are the two
 * screens that these tests expect after a sign-in.
 */
async function openLogin(as?: string) {
  const opened = await openScreen('login', Login, { as, neighbours: ['home', 'application'] });
  ({ path, leadsTo } = opened);
  return opened;
}

/**
 * Lets real time pass inside act, so that state changes in the meantime are drawn before the next
 * check.
 */
const pause = (ms: number) => act(() => new Promise((resolve) => void setTimeout(resolve, ms)));

function submit(credential: string, password: string) {
  fireEvent.changeText(screen.getByPlaceholderText('Correo o teléfono'), credential);
  fireEvent.changeText(screen.getByPlaceholderText('Contraseña'), password);
  fireEvent.press(screen.getByLabelText('Entrar a Kelto'));
}

/**
 * Answers the offer to turn on fingerprint sign-in. Until then the form stays, although the account
 * is already signed in.
 */
async function answerOffer(answer: string) {
  await waitFor(() => expect(systemAlertControls.shown()?.title).toBe('Activa huella digital'));
  // Gives an early change of screen the time to happen; without the pause, the check below could
  // pass too soon.
  await pause(50);
  expect(path()).toBe('/login');
  await act(async () => systemAlertControls.press(answer));
}

test.each([
  ['   ', 'kelto-demo'],
  ['mixta@example.com', '12345'],
])('the credentials "%s" and "%s" aren’t sent to the service', async (credential, password) => {
  await openLogin();
  // Compare with the count so far, so calls made before the submit don't matter.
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
  // The spaces around the address must not get in the way of the sign-in.
  submit(` ${email} `, DEMO_PASSWORD);
  // Submits a second time while the first try is still running. The count at the end proves that
  // only one request went out.
  fireEvent(screen.getByPlaceholderText('Contraseña'), 'submitEditing');
  await answerOffer('Ahora no');
  await leadsTo(destination);
  expect(service.faults.calls('/auth/login')).toBe(before + 1);
  // Declining the offer must not ask for a fingerprint.
  expect(biometricsControls.prompts()).toEqual([]);
});

test('a failed sign-in shows why, and the next try goes through', async () => {
  await openLogin();
  submit('mixta@example.com', 'equivocada');
  await screen.findByText('Correo, teléfono o contraseña incorrectos.');

  // Only the request for the account fails, not the password check. That is why the offer still
  // appears and the error follows the answer to it.
  service.faults.next('/auth/me', { status: 500, message: 'Hoy no.' });
  submit('mixta@example.com', DEMO_PASSWORD);
  await answerOffer('Ahora no');
  await screen.findByText('Hoy no.');
  await pause(50);
  expect(path()).toBe('/login');

  // The last try has already signed the driver in. While their unit is at work, only this driver
  // can sign in.
  const unit = service.world.units.get('unidad-mixta')!;
  startUnit(service.world, unit, 'trayecto-t-01', { lat: 9.7431, lng: -63.1779 });
  submit('pasajera@example.com', DEMO_PASSWORD);
  await screen.findByText('Finaliza el recorrido antes de cerrar sesión.');
  // There is no offer to answer this time: the form must lead straight on.
  submit('mixta@example.com', DEMO_PASSWORD);
  await leadsTo('/home');
});

test('a user who is already signed in doesn’t stay on the form', async () => {
  const { signIn } = await openLogin();
  await signIn('mixta@example.com');
  await leadsTo('/home');
});

test('a locked session opens with the fingerprint', async () => {
  // Both this setting and the first answer must be in place before the form opens, because it asks
  // for the fingerprint without a press.
  await setBiometricLoginEnabled(true);
  biometricsControls.answerNext('user_cancel');
  await openLogin('mixta@example.com');
  await waitFor(() => expect(biometricsControls.prompts()).toHaveLength(1));
  // Leaves a message on the form, to prove that the next fingerprint try removes it.
  submit('', '');
  await screen.findByText(/^Ingresa tu correo/);
  biometricsControls.answerNext('lockout');
  fireEvent.press(screen.getByLabelText('Entrar con huella'));
  await waitFor(() => expect(screen.queryByText(/^Ingresa tu correo/)).not.toBeOnTheScreen());
  // Also a check: getByText throws if the text isn't there.
  screen.getByText(/bloque/);
  fireEvent.press(screen.getByLabelText('Entrar con huella'));
  await leadsTo('/home');
});

test('while the user types, everything but the form is hidden, and comes back afterwards', async () => {
  await openLogin();
  // A function, because the link is removed and drawn again, so it must be looked up anew.
  const link = () => screen.queryByText('¿Quieres viajar? Cambiar a pasajero');
  const field = screen.getByPlaceholderText('Contraseña');
  fireEvent(field, 'focus');
  expect(link()).toBeNull();
  act(() => keyboardControls.show());
  // The field still has the focus here: the hidden keyboard alone brings the link back.
  act(() => keyboardControls.hide());
  expect(link()).toBeTruthy();

  // A hardware keyboard never reports that it is hidden: only the lost focus shows that the user
  // has stopped typing.
  fireEvent(field, 'focus');
  fireEvent(field, 'blur');
  // The blur must not bring the link back at once, only a moment later.
  expect(link()).toBeNull();
  await waitFor(() => expect(link()).toBeTruthy());
});

test('the layout doesn’t change during a slow press on the button', async () => {
  await openLogin();
  const field = screen.getByPlaceholderText('Contraseña');
  fireEvent(field, 'focus');
  fireEvent(screen.getByLabelText('Entrar a Kelto'), 'pressIn');
  fireEvent(field, 'blur');
  // Time enough for the blur to bring the link back, if the held press didn't prevent it.
  await pause(600);
  expect(screen.queryByText('¿Quieres viajar? Cambiar a pasajero')).toBeNull();
  fireEvent(screen.getByLabelText('Entrar a Kelto'), 'pressOut');
  await screen.findByText('¿Quieres viajar? Cambiar a pasajero');
});
