import { PREFERRED_MODE_KEY } from '@/core/storage/keys';

import { PASSWORD, road, until } from '../road';

const withFinger = {
  ExpoLocalAuthentication: {
    hasHardwareAsync: async () => true,
    isEnrolledAsync: async () => true,
    supportedAuthenticationTypesAsync: async () => [1],
    getEnrolledLevelAsync: async () => 3,
    authenticateAsync: async () => ({ success: true }),
  },
};

road('a driver signs in with a password, and the next time with a finger', async ({ start }) => {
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
});

road('a driver who hears the screen goes on line, and ends the day', async (stage) => {
  const { memory, start, signIn } = stage;
  await signIn('mixta');
  memory.secure.set(PREFERRED_MODE_KEY, 'driver');
  const { views, sees, tap } = start();
  views.open();
  await tap('Ver qué falta para conectarte', 'Hacia Tipuro', 'Ir al Inicio para conectar');
  await sees('Desliza para conectar');
  views.activate('Desliza para conectar');
  await tap('Operar sin aire');
  await sees('DISPONIBLE');
  expect([...memory.tasks.keys()]).toContain('kelto-driver-background-location');

  await sees('Desliza para desconectar');
  views.activate('Desliza para desconectar');
  await sees('FUERA DE LÍNEA');
  expect(memory.tasks.size).toBe(0);
});
