import { PREFERRED_MODE_KEY } from '@/core/storage/keys';

import { PASSWORD, flow, until } from '../flow';
import type { Phone } from '../phone';

const ASK = 'requestPermissionsAsync';
const pause = () => new Promise((resolve) => void setTimeout(resolve, 1000));

const withFinger = {
  ExpoLocalAuthentication: {
    hasHardwareAsync: async () => true,
    isEnrolledAsync: async () => true,
    supportedAuthenticationTypesAsync: async () => [1],
    getEnrolledLevelAsync: async () => 3,
    authenticateAsync: async () => ({ success: true }),
  },
};

flow(
  'a driver signs in with a password, and the next time with the fingerprint',
  async ({ start }) => {
    const first = start({ expoAnswers: withFinger });
    first.views.open();
    await first.sees('Elegir modo conductor');
    first.views.press('Elegir modo conductor');
    await first.sees('MODO CONDUCTOR');
    first.views.write('Correo o teléfono', 'mixta@example.com');
    first.views.write('Contraseña', PASSWORD);
    first.views.press('Entrar a Kelto');
    await until('the offer', () => first.reactNative.alert()?.title === 'Activa huella digital');
    first.reactNative.answerAlert('Activar');
    await until('the home', () => !first.views.texts().includes('MODO CONDUCTOR'));

    const second = start({ expoAnswers: withFinger });
    second.views.open();
    await second.sees('MODO CONDUCTOR');
    await until('the home', () => !second.views.texts().includes('MODO CONDUCTOR'));
  },
);

flow('a driver with a screen reader goes online and ends the workday', async (stage) => {
  const { memory, start, signIn } = stage;
  await signIn('mixta');
  memory.secure.set(PREFERRED_MODE_KEY, 'driver');
  const { views, diary, sees, tap } = start();
  const isAwake = () =>
    diary.calls.findLast(({ module }) => module === 'ExpoKeepAwake')?.method === 'activate';
  views.open();
  await tap('Ver qué falta para conectarte', 'Hacia Tipuro');
  await sees('Desliza para conectar');
  expect(isAwake()).toBe(false);
  views.activate('Desliza para conectar');
  await tap('Operar sin aire');
  await sees('DISPONIBLE');
  expect([...memory.tasks.keys()]).toContain('kelto-driver-background-location');
  await until('a screen that stays on', isAwake);

  await tap('Abrir viaje en curso');
  await sees('TRAYECTORIA ACTIVA');
  await tap('Herramientas', 'Pausar');
  await until('a screen that may go dark during a break', () => !isAwake());
  await tap('Reanudar');
  await until('a screen that stays on again', isAwake);
  await tap('Volver');
  await sees('Desliza para desconectar');
  await until('a screen that stays on here, too', isAwake);
  views.activate('Desliza para desconectar');
  await sees('FUERA DE LÍNEA');
  expect(memory.tasks.size).toBe(0);
  await until('a screen that may go dark', () => !isAwake());
});

flow(
  'a driver who leaves the app during the sign-in is asked about biometrics on the return',
  async ({ start }) => {
    const { views, reactNative, network, sees, tap } = start({ expoAnswers: withFinger });
    views.open();
    await tap('Elegir modo conductor');
    await sees('MODO CONDUCTOR');
    views.write('Correo o teléfono', 'mixta@example.com');
    views.write('Contraseña', PASSWORD);
    views.press('Entrar a Kelto');
    reactNative.leave();
    await until('the service’s answer', () =>
      network.requests.some(({ url, status }) => url.endsWith('/auth/login') && status === 200),
    );
    await new Promise((resolve) => void setTimeout(resolve, 500));
    reactNative.comeBack();
    await until('the question', () => reactNative.alert() !== null);
    reactNative.answerAlert('Ahora no');
    await until('the home', () => !views.texts().includes('MODO CONDUCTOR'));
  },
);

flow('a driver who refuses notifications isn’t asked again', async (stage) => {
  const { memory, start, signIn } = stage;
  await signIn('mixta');
  memory.secure.set(PREFERRED_MODE_KEY, 'driver');
  memory.willAllow = 'no';
  const run = start();
  const questions = () =>
    run.diary.calls.filter(({ method, module }) => method === ASK && /Notification/.test(module));
  run.views.open();
  await until('the question', () => questions().length === 1);
  await pause();
  expect(questions()).toHaveLength(1);

  memory.mayNotify = 'never';
  run.reactNative.leave();
  run.reactNative.comeBack();
  await pause();
  expect(questions()).toHaveLength(1);
  forgive(run);
});

flow('a push registration that hangs doesn’t keep a driver offline', async (stage) => {
  const { memory, start, signIn, pass } = stage;
  await signIn('mixta');
  memory.secure.set(PREFERRED_MODE_KEY, 'driver');
  let hangs = true;
  const getInstallationIdAsync = () => (hangs ? new Promise(() => undefined) : 'this-phone');
  const run = start({
    expoAnswers: { NotificationsServerRegistrationModule: { getInstallationIdAsync } },
  });
  const { views, diary, sees, tap } = run;
  views.open();
  await tap('Ver qué falta para conectarte', 'Hacia Tipuro');
  await sees('Desliza para conectar');
  await until('the registration', () =>
    diary.calls.some(({ method }) => method === 'getInstallationIdAsync'),
  );
  hangs = false;
  views.activate('Desliza para conectar');
  await pass(20_000);
  await tap('Reintentar', 'Entendido', 'Operar sin aire');
  await sees('DISPONIBLE');
  forgive(run);
});

/** Drops the warnings about push messages, for which this phone isn't registered. */
function forgive({ diary }: Pick<Phone, 'diary'>) {
  const others = diary.logs.filter(({ text }) => !text.includes('[KeltoPush]'));
  diary.logs.splice(0, Infinity, ...others);
}
