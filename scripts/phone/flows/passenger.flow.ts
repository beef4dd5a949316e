import {
  BIOMETRIC_ENABLED_KEY,
  ONBOARDING_COMPLETE_KEY,
  PREFERRED_MODE_KEY,
  USER_KEY,
} from '@/core/storage/keys';

import { PASSWORD, flow, until } from '../flow';
import { UNREADABLE } from '../phone';

flow(
  'a passenger signs in, gets push messages, and is still signed in at the next start',
  async (stage) => {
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
  },
);

flow(
  'a phone that has lost its keys lets a passenger in again',
  async ({ memory, signIn, start }) => {
    await signIn('pasajera');
    for (const key of [
      USER_KEY,
      PREFERRED_MODE_KEY,
      BIOMETRIC_ENABLED_KEY,
      ONBOARDING_COMPLETE_KEY,
    ]) {
      memory.secure.set(key, '1');
    }
    for (const key of memory.secure.keys()) memory.secure.set(key, UNREADABLE);
    const first = start();
    first.views.open();
    await first.tap('Elegir modo pasajero');
    await first.sees('Inicia sesión');
    first.views.write('Correo o teléfono', 'pasajera@example.com');
    first.views.write('Contraseña', PASSWORD);
    first.views.press('Entrar a Kelto');
    await first.sees('Hola, Pasajera');

    const second = start();
    second.views.open();
    await second.sees('Hola, Pasajera');
  },
);

flow('a link from outside opens its screen', async ({ start }) => {
  const { views, sees } = start({ launchUrl: 'kelto://passenger/forgot' });
  views.open();
  await sees('Recuperar acceso');
});

flow(
  'the notifications can be listed, opened and read',
  async ({ service, memory, signIn, start }) => {
    await signIn('pasajera');
    memory.secure.set(ONBOARDING_COMPLETE_KEY, '1');
    const { world } = service;
    const account = world.accounts.find('pasajera@example.com');
    if (!account) throw new Error('The town has lost a passenger.');
    const notice = { kind: 'INFO', title: 'Desvío', message: 'Calle cerrada.' } as const;
    world.raise({ type: 'service-notice', account, ...notice });

    const { views, sees } = start({ launchUrl: 'kelto://passenger/profile/notifications' });
    views.open();
    await sees('1 pendientes');
    views.press('Desvío');
    await sees('Comunicado de KELTO');
    views.press('Entendido');
    await sees('Todo al día');
  },
);
