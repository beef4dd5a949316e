import { act, fireEvent, screen } from '@testing-library/react-native';
import { useGlobalSearchParams } from 'expo-router';
import type { ReactNode } from 'react';

import { setBiometricLoginEnabled } from '@/core/session/biometrics';
import { biometricsControls } from '@/device/biometrics/index.simulated';
import { motionControls } from '@/device/motion/index.simulated';
import { DEMO_PASSWORD } from '@/testing/localService';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { Login } from './Login';

const service = serviceInTests();
beforeEach(() => {
  motionControls.setReduced(true);
});

let path: () => string;
let leadsTo: (path: string) => Promise<void>;
async function openLogin() {
  let params: object;
  function Frame({ children }: { children: ReactNode }) {
    params = useGlobalSearchParams();
    return children;
  }
  const opened = await openScreen('passenger/login', Login, {
    neighbours: ['passenger/(tabs)/index', 'passenger/forgot', 'mode'],
    Frame,
  });
  ({ path, leadsTo } = opened);
  return { ...opened, params: () => params };
}

const HOME = '/passenger';
const field = (label: string) => screen.getByLabelText(label);
const button = (name: string) => screen.getByRole('button', { name });
const pause = (ms: number) => act(() => new Promise((resolve) => void setTimeout(resolve, ms)));

function submit(credential: string, password = DEMO_PASSWORD) {
  fireEvent.changeText(field('Correo o teléfono'), credential);
  fireEvent.changeText(field('Contraseña'), password);
  fireEvent.press(button('Entrar a Kelto'));
}

/**
 * Answers the offer to turn on biometrics. Checks first that the screen waits for this answer,
 * although the account is already signed in.
 */
async function answerOffer(answer: string) {
  await screen.findByText('Activa huella digital');
  await pause(50);
  expect(path()).toBe('/passenger/login');
  fireEvent.press(screen.getByText(answer));
}

test('an empty form says what is missing until it is filled in', async () => {
  await openLogin();
  const before = service.faults.calls('/auth/login');
  submit('  ', '');
  await screen.findByText('Escribe tu contraseña.');
  fireEvent.changeText(field('Contraseña'), ' ');
  expect(screen.queryByText('Escribe tu contraseña.')).toBeNull();
  screen.getByText('Escribe tu correo o número de teléfono.');
  expect(service.faults.calls('/auth/login')).toBe(before);
});

test('an impatient passenger signs in only once, and is then offered biometrics', async () => {
  await openLogin();
  const before = service.faults.calls('/auth/login');
  service.faults.next('/auth/login', { delayMs: 100 });
  submit(' pasajera@example.com ');
  fireEvent(field('Contraseña'), 'submitEditing');
  fireEvent.press(button('Entrar a Kelto'));
  await answerOffer('Ahora no');
  await leadsTo(HOME);
  expect(service.faults.calls('/auth/login')).toBe(before + 1);
  expect(biometricsControls.prompts()).toEqual([]);
});

test('a failed sign-in is reported, and the form keeps what was typed', async () => {
  await openLogin();
  submit('pasajera@example.com', 'equivocada');
  await screen.findByText('Correo, teléfono o contraseña incorrectos.');

  submit('conductor@example.com');
  await screen.findByText(/^Esta cuenta antigua pertenece solo a conductores\./);

  service.faults.next('/auth/login', { lostAnswer: true });
  submit('pasajera@example.com');
  await screen.findByText('No pudimos conectar con Kelto. Revisa tu conexión a internet.');
  expect(field('Correo o teléfono').props.value).toBe('pasajera@example.com');
  expect(field('Contraseña').props.value).toBe(DEMO_PASSWORD);
});

test.each([
  ['pasajera@example.com', HOME],
  ['conductor@example.com', '/mode'],
])('%s, signed in already, goes straight to %s', async (email, expected) => {
  const { signIn } = await openLogin();
  await signIn(email);
  await leadsTo(expected);
});

test.each([
  [' pasajera@example.com ', { email: 'pasajera@example.com' }],
  ['0414-5550101', {}],
])('the password recovery for "%s" starts with %j', async (credential, expected) => {
  const { params } = await openLogin();
  fireEvent.changeText(field('Correo o teléfono'), credential);
  fireEvent.press(screen.getByText('¿Olvidaste tu contraseña?'));
  await leadsTo('/passenger/forgot');
  expect(params()).toEqual(expected);
});

test('without an enrolled fingerprint, biometric sign-in says why it is off and never asks', async () => {
  await setBiometricLoginEnabled(true);
  biometricsControls.setHardware({ enrolled: false });
  await openLogin();
  screen.getByText('Configura primero una huella o rostro en los ajustes del teléfono.');
  expect(button('Entrar con huella')).toBeDisabled();
  await pause(500);
  expect(biometricsControls.prompts()).toEqual([]);
});
