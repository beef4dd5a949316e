import { ONBOARDING_COMPLETE_KEY } from '@/core/storage/keys';

import { PASSWORD, road, until } from '../road';

road('a passenger signs in, gets push messages, and is known at the next start', async (stage) => {
  const first = stage.start();
  first.views.open();
  await first.sees('Quiero viajar');
  first.views.press('Elegir modo pasajero');
  await first.sees('Inicia sesión');
  first.views.write('Correo o teléfono', 'pasajera@example.com');
  first.views.write('Contraseña', PASSWORD);
  first.views.press('Entrar a Kelto');
  await first.sees('Hola, Pasajera');
  await until('the registration for push messages', () =>
    first.network.requests.some(({ url, status }) => /push-token/.test(url) && status === 200),
  );

  stage.memory.secure.set(ONBOARDING_COMPLETE_KEY, '1');
  const second = stage.start();
  second.views.open();
  await second.sees('Hola, Pasajera');
  second.reactNative.pressBack();
  await second.sees('¿Salir de KELTO?');
});

road('a link from outside opens its screen', async ({ start }) => {
  const { views, sees } = start({ launchUrl: 'kelto://passenger/forgot' });
  views.open();
  await sees('Recuperar acceso');
});
