import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { router } from 'expo-router';

import { signIn, stranger } from '@/backend/testing/people';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { Forgot } from './ForgotPassword';

const service = serviceInTests();

const openForgot = (params = {}) =>
  openScreen('passenger/forgot', Forgot, {
    params,
    neighbours: ['passenger/login', 'mode'],
  });
const type = (label: string, text: string) =>
  fireEvent.changeText(screen.getByLabelText(label), text);
const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));

async function askForCode(email: string) {
  type('Correo electrónico', email);
  press('Enviar código');
  await screen.findByText('Escribe el código recibido y define tu nueva contraseña.');
}

test('a code from an e-mail sets a new password', async () => {
  const { leadsTo } = await openForgot();
  await askForCode(' Pasajera@Example.com ');
  expect(screen.getByLabelText('Correo electrónico').props.editable).toBe(false);

  const [{ email, code } = { email: '', code: '' }] = service.outbox.slice(-1);
  expect(email).toBe('pasajera@example.com');
  type('Código de seis dígitos', `${code.slice(0, 3)} ${code.slice(3)}`);
  type('Nueva contraseña', 'otra-clave');
  press('Cambiar contraseña');
  await leadsTo('/passenger/login');

  const login = { emailOrPhone: email, password: 'otra-clave', role: 'CLIENT' };
  expect(await stranger(service)('POST', '/auth/login', login)).toMatchObject({ status: 200 });
});

test('after a recent change of e-mail address, the app says which one to sign in with', async () => {
  const { call } = await signIn(service, 'pasajera');
  const { data: profile } = await call('GET', '/client/profile');
  await call('PUT', '/client/profile', { ...profile, email: 'nueva@example.com' });
  const { leadsTo } = await openForgot();
  await askForCode('nueva@example.com');
  type('Código de seis dígitos', service.outbox.at(-1)?.code ?? '');
  type('Nueva contraseña', 'otra-clave');
  press('Cambiar contraseña');
  await leadsTo('/passenger/login');
  await screen.findByText('Entra con pasajera@example.com y tu contraseña nueva.');
});

test('invalid input isn’t sent, and an error disappears once it is corrected', async () => {
  await openForgot();
  type('Correo electrónico', 'ana @correo');
  press('Enviar código');
  await screen.findByText('Escribe un correo electrónico válido.');

  // An unknown address gets the same answer, but no e-mail.
  await askForCode('nadie@example.com');
  const hint = 'Si el correo está registrado, recibirás un código para recuperar tu acceso.';
  screen.getByText(hint);

  type('Código de seis dígitos', '12345');
  press('Cambiar contraseña');
  await screen.findByText('El código debe tener seis dígitos.');
  type('Código de seis dígitos', '1234567');
  press('Cambiar contraseña');
  await screen.findByText('La nueva contraseña debe tener al menos seis caracteres.');

  type('Nueva contraseña', 'otra-clave');
  press('Cambiar contraseña');
  await screen.findByText(
    'No pudimos verificar el código porque venció. Vuelve atrás para pedir otro.',
  );
  await act(async () => type('Código de seis dígitos', ''));
  screen.getByText(hint);
});

test('the page doesn’t navigate if it was left while the password was being changed', async () => {
  const { path, leadsTo } = await openForgot();
  await askForCode('pasajera@example.com');
  type('Código de seis dígitos', service.outbox.at(-1)?.code ?? '');
  type('Nueva contraseña', 'otra-clave');
  const change = '/auth/reset-password';
  const before = service.faults.calls(change);
  service.faults.next(change, { delayMs: 500 });
  press('Cambiar contraseña');
  await waitFor(() => expect(service.faults.calls(change)).toBe(before + 1));
  act(() => router.replace('/mode'));
  await leadsTo('/mode');
  await act(() => new Promise((resolve) => setTimeout(resolve, 1500)));
  expect(path()).toBe('/mode');
});

test('an address in the link is filled in, and the first one counts if there are two', async () => {
  await openForgot({ email: 'Ana@Example.com' });
  const field = () => screen.getByLabelText('Correo electrónico').props.value;
  expect(field()).toBe('Ana@Example.com');
  act(() => router.replace('/passenger/forgot?email=uno@example.com&email=dos@example.com'));
  expect(field()).toBe('uno@example.com');
});
