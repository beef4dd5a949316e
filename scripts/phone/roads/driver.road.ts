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
