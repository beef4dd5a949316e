import { act, cleanup, fireEvent, screen } from '@testing-library/react-native';

import { setPreferredMode } from '@/core/session/preferredMode';
import { PENDING_REGISTRATION_KEY } from '@/core/storage/keys';
import { getStoredItem, setStoredItem } from '@/core/storage/secureItems';
import { linksControls } from '@/device/links/index.simulated';
import { secureStore } from '@/device/secure-store';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { Register } from './Register';

const MINUTE = 60_000;

const service = serviceInTests();
afterEach(() => jest.restoreAllMocks());

const openRegister = () =>
  openScreen('passenger/register', Register, {
    neighbours: ['passenger/(tabs)/index', 'application', 'passenger/login', 'login'],
  });
const type = (label: string, text: string) =>
  fireEvent.changeText(screen.getByLabelText(label), text);
const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));
const mailedCode = () => service.outbox.at(-1)?.code ?? '';

async function acceptTerms() {
  fireEvent.press(screen.getByLabelText('Abrir términos para leer y aceptar'));
  fireEvent.press(await screen.findByText('Acepto los términos y condiciones de pasajero.'));
  press('Aceptar y continuar');
  await screen.findByLabelText('Desmarcar aceptación de términos');
}

async function fillIn() {
  type('Nombre completo', ' Ana María Pérez ');
  type('Correo electrónico', ' Ana@Example.com ');
  type('Teléfono', '0414-555-7788');
  type('Contraseña', 'secreta');
  type('Confirmar contraseña', 'secreta');
  press('Elegir estado y ciudad de inicio');
  press('Monagas');
  press('Maturín');
}

/** Closes the app completely, so that a test can start it again. */
async function closeApp() {
  cleanup();
  await new Promise((resolve) => void setTimeout(resolve, 0));
}

async function askForCode() {
  await fillIn();
  await acceptTerms();
  press('Enviar código');
  await screen.findByText(/^Te enviamos un código de seis dígitos\./);
}

test.each([
  [null, '/passenger'],
  ['driver', '/application'],
] as const)('with the mode %s, the code from the e-mail leads to %s', async (mode, path) => {
  if (mode) await setPreferredMode(mode);
  const { leadsTo } = await openRegister();
  await askForCode();
  screen.getByText('Escribe el código enviado a ana@example.com.');

  type('Código de verificación', '12345');
  press('Verificar y entrar');
  await screen.findByText('El código debe tener seis dígitos.');
  type('Código de verificación', mailedCode() === '000000' ? '000001' : '000000');
  press('Verificar y entrar');
  await screen.findByText('No pudimos verificar el código. Revísalo e inténtalo nuevamente.');

  // A new code renews the time limit, even if the passenger leaves the app to read it.
  const lapsing = await getStoredItem(PENDING_REGISTRATION_KEY);
  press('Reenviar código');
  await screen.findByText('Enviamos un código nuevo a tu correo.');
  expect(await getStoredItem(PENDING_REGISTRATION_KEY)).not.toBe(lapsing);
  type('Código de verificación', mailedCode());
  press('Verificar y entrar');
  await leadsTo(path);
  expect(await getStoredItem(PENDING_REGISTRATION_KEY)).toBeNull();
  expect(service.world.accounts.find('ana@example.com')).toMatchObject({
    name: 'Ana María Pérez',
    phone: '0414-555-7788',
    city: 'Maturín',
  });
});

test.each([
  ['passenger', '/passenger/login'],
  ['driver', '/login'],
] as const)('in the mode %s, "Volver" leads to %s', async (mode, path) => {
  await setPreferredMode(mode);
  const { leadsTo } = await openRegister();
  await act(async () => undefined);
  press('Volver');
  await leadsTo(path);
});

test('no code is sent until the form is complete and the terms are accepted', async () => {
  await openRegister();
  press('Enviar código');
  await screen.findByText('Escribe tu nombre completo.');
  screen.getByText('Selecciona una ciudad de Venezuela o escribe tu localidad.');

  await fillIn();
  press('Enviar código');
  await screen.findByText(
    'Marca que aceptas los términos de pasajero antes de solicitar tu código.',
  );
  expect(service.outbox).toEqual([]);
});

test('the code step opens even if the phone can’t store the registration', async () => {
  await openRegister();
  jest.spyOn(secureStore, 'setItem').mockRejectedValue(new Error('full'));
  await askForCode();
});

describe('after leaving the app to read the e-mail', () => {
  const comeBackAfter = async (minutes: number) => {
    await openRegister();
    await askForCode();
    await closeApp();
    const now = Date.now;
    jest.spyOn(Date, 'now').mockImplementation(() => now() + minutes * MINUTE);
    return openRegister();
  };

  test('the code step is there after 29 minutes, but a new code needs the password', async () => {
    await comeBackAfter(29);
    await screen.findByText('Tu registro quedó pendiente. Escribe el código enviado a tu correo.');
    const code = mailedCode();
    press('Reenviar código');
    await screen.findByText('La contraseña debe tener al menos 6 caracteres.');
    expect(screen.queryByText(/^Tu registro quedó pendiente/)).toBeNull();
    expect(screen.getByLabelText('Nombre completo').props.value).toBe('Ana María Pérez');
    screen.getByText('Monagas');

    await closeApp();
    const { leadsTo } = await openRegister();
    await screen.findByText('Verifica tu correo');
    type('Código de verificación', code);
    press('Verificar y entrar');
    await leadsTo('/passenger');
  });

  test('the registration starts over after 31 minutes', async () => {
    await comeBackAfter(31);
    screen.getByText('Crea tu cuenta');
    expect(await getStoredItem(PENDING_REGISTRATION_KEY)).toBeNull();
  });

  test('correcting the data ends the code step for good', async () => {
    await comeBackAfter(1);
    await screen.findByText('Verifica tu correo');
    press('Cambiar correo o datos');
    screen.getByText('Crea tu cuenta');
    await closeApp();
    await openRegister();
    screen.getByText('Crea tu cuenta');
  });
});

test.each([
  ['{', 'Crea tu cuenta', null],
  ['{"name":"Ana","phone":"0414"}', 'Crea tu cuenta', '{"name":"Ana","phone":"0414"}'],
  [
    '{"name":"Ana","email":"a@b.ve","phone":"0414","city":"Lagunillas"}',
    'Verifica tu correo',
    expect.anything(),
  ],
])('a stored registration %s opens "%s"', async (stored, title, kept) => {
  await setStoredItem(PENDING_REGISTRATION_KEY, stored);
  await openRegister();
  await screen.findByText(title);
  expect(await getStoredItem(PENDING_REGISTRATION_KEY)).toEqual(kept);
  if (title === 'Crea tu cuenta') return;
  // Two states have a town with that name, so it counts as typed in.
  press('Cambiar correo o datos');
  expect(screen.getByLabelText('Nombre de tu ciudad o localidad').props.value).toBe('Lagunillas');
});

test('a city that isn’t in the list can be typed in', async () => {
  await openRegister();
  press('Elegir estado y ciudad de inicio');
  const search = (text: string) => fireEvent.changeText(screen.getByLabelText(/^Buscar/), text);
  search('nada');
  search(' MERI');
  press('Mérida');
  search('nada');
  screen.getByText('No encontramos esa opción. Puedes escribir tu localidad manualmente.');
  press('Volver a estados');
  press('Monagas');
  search('santa barbara');
  screen.getByText('Santa Bárbara');
  press('Otra ciudad o localidad (escribir)');
  expect(screen.queryByLabelText(/^Buscar/)).toBeNull();
  type('Nombre de tu ciudad o localidad', 'Capayacuar');
  screen.getByText('Capayacuar');
});

test('a public page that can’t be opened is reported', async () => {
  linksControls.setMissing(['http']);
  await openRegister();
  fireEvent.press(screen.getByText('Privacidad'));
  await screen.findByText('No se pudo abrir la política de privacidad.');
});
