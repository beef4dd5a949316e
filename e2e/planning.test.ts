/*
 * Checks screens for barriers before the sign-in, then the profile's questions, and finally the
 * steps of a reservation up to its request. `see` and `press` bring up a state, `judge` adds its
 * barriers to a shared list, and the last line expects that list to be empty. The order matters:
 * the first screens need a signed-out phone, and the rest a session.
 */
import { journey, PASSWORD } from './journey';
import { settle, walkWithKeys } from './keys';
import { signIn } from './signIn';

journey(
  "a new user's screens, a reservation and the account's questions are accessible",
  async ({ open }) => {
    const phone = await open('passenger', '/passenger', { dark: true });
    await settle(phone);
    const { app } = phone;
    const { barriers, judge, press } = walkWithKeys(phone);
    const to = (path: string) => app.goto(new URL(path, app.url()).href);
    const see = (text: string) => app.getByText(text, { exact: true }).first().waitFor();
    /** Opens a dialog, checks it, and cancels it. */
    const ask = async (name: string | RegExp, title: string) => {
      await press(name);
      await see(title);
      await judge();
      await press('Cancelar');
    };

    await see('Continuar');
    await judge();
    // Each address comes with a text that only counts once the screen has arrived. `judge` alone
    // waits just for the loading sign to go.
    for (const [page, text] of [
      ['/mode', 'Quiero viajar'],
      ['/passenger/login', 'Inicia sesión'],
      ['/passenger/forgot', 'Recuperar acceso'],
    ] as const) {
      await to(page);
      await see(text);
      await judge();
    }
    await to('/login');
    await signIn(phone, 'pasajera@example.com', PASSWORD);

    await to('/passenger/profile');
    await ask('Cambiar foto de perfil', 'Foto de perfil');
    await ask('Cerrar sesión', '¿Cerrar sesión?');
    await to('/passenger/profile/security');
    await ask(/^Sesiones activas/, 'Cerrar todas las sesiones');

    await to('/passenger/profile/scheduled-rides');
    await press('Programar un viaje');
    await press('Mis lugares guardados');
    await judge();
    await press('Casa como salida');
    await press('Trabajo como destino');
    await press('Continuar');
    // Without this wait, the first step might still be on the screen when the next lines look for
    // the second.
    await app.getByRole('status').getByText('PASO 2 DE 4').waitFor();
    // Custom days are chosen only to check how the form looks with them. The reservation goes on
    // as a weekly one.
    await app.getByRole('radio', { name: 'Días personalizados' }).press('Enter');
    await judge();
    await app.getByRole('radio', { name: 'Semanal' }).press('Enter');
    await press('Continuar');
    await press('Conductor y reemplazo');
    await judge();
    await press('Calcular tarifa');
    // The price has to arrive before its view is judged.
    await see('TU PRECIO POR VIAJE');
    await judge();
    await press('Solicitar serie');
    await see('Reserva solicitada. Consulta su estado en tu agenda.');
    await press('Más opciones');
    await judge();
    expect(barriers).toEqual([]);
  },
);
