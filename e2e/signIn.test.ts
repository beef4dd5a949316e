/*
 * Starts the app three times to follow one driver's sign-in. The password comes first and turns on
 * biometrics, then a wrong finger is followed by the right one. At last, a second session revokes
 * the others, and the right finger no longer suffices.
 */
import { signIn as signInElsewhere } from '@/backend/testing/people';

import { journey, PASSWORD } from './journey';
import { signIn } from './signIn';

journey(
  'a driver signs in, then uses biometrics, until the session is ended elsewhere',
  async ({ open, service }) => {
    const phone = await open('driver');
    const { app, hand } = phone;
    const press = (name: string) => app.getByRole('button', { name }).click();
    const startAgain = async () => {
      await hand('app', 'close');
      await press('Toca para abrirla');
    };

    await app.getByLabel('Siguiente modo').click();
    await app.getByLabel('Elegir modo conductor').click();
    await signIn(phone, 'mixta@example.com', PASSWORD, 'Activar');
    await app.waitForURL('**/home');

    await startAgain();
    await press('Poner otro dedo');
    await press('Poner mi dedo');
    await app.waitForURL('**/home');

    // This session must come from a separate sign-in, since the phone's own is to be ended from
    // outside.
    const { call } = await signInElsewhere(service, 'mixta');
    await startAgain();
    await app.getByRole('button', { name: 'Poner mi dedo' }).waitFor();
    // Do this only now, while the app is at its sign-in. An open home would notice it by itself.
    await call('POST', '/client/security/revoke-sessions');
    await press('Poner mi dedo');
    await app.getByText(/necesita una nueva verificación de contraseña/).waitFor();
  },
);
