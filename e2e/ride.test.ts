/*
 * Takes one passenger from the sign-in to the rating of a ride. The screen does the passenger's
 * part, while `takeStep` moves the same ride on in the service's world, as its driver would. The
 * ride can be looked up there only once the screen has confirmed it, and later headings show that
 * the screen follows the world.
 */
import { takeStep } from '@/backend/dev/rideLevers';

import { journey, PASSWORD } from './journey';
import { signIn } from './signIn';

journey(
  'a passenger plans a trip, rides with a driver of the town, pays once and rates the ride',
  async ({ open, service }) => {
    const { world } = service;
    const phone = await open('passenger', '/login');
    const { app, hand } = phone;
    await hand('notifications', 'setPermission', 'denied');
    await hand('location', 'setPermission', 'granted', 'granted');
    await signIn(phone, 'pasajera@example.com', PASSWORD);
    await app.goto(new URL('/passenger/routes', app.url()).href);
    const press = (name: string, role: 'button' | 'radio' = 'button') =>
      app.getByRole(role, { name }).click();
    const see = (title: string) => app.getByRole('heading', { name: title }).waitFor();

    await press('Casa');
    await see('Revisa tu ruta');
    // The page changes with the first letter. The others must reach the field as well.
    const destination = app.getByRole('textbox', { name: 'Destino' });
    // The first key replaces the selection, so the field must end up with exactly the typed word.
    await destination.selectText();
    await phone.page.keyboard.type('universidad');
    expect(await destination.inputValue()).toBe('universidad');
    await app.getByRole('button', { name: 'Universidad', exact: true }).click();
    await see('Revisa tu ruta');
    await press('Continuar');
    await see('Arma tu viaje');
    await press('Continuar');
    await press('Saldo Kelto', 'radio');
    await press('Continuar');
    await press('Buscar Kelto');
    // No `takeStep` makes this match. It has to come from the running service, which gets up to a
    // minute.
    await app.getByText('KELTO CONFIRMADO').waitFor({ timeout: 60_000 });

    const [ride] = world.rides.all().filter(({ status, passengerId }) => {
      return status === 'MATCHED' && passengerId === 'cuenta-pasajera';
    });
    if (!ride) throw new Error('The service knows of no ride.');
    takeStep(world, ride, 'BOARD');
    await see('Vas en camino');
    await see('Pago confirmado');
    await press('Entendido');

    // The vehicle drives on without a connection, and the passenger gets off in the meantime.
    await hand('reachability', 'set', false);
    // The app must have noticed the loss before the ride ends. Otherwise, it could still hear of
    // the end in the usual way.
    await app.getByText('Actualizando', { exact: true }).waitFor();
    takeStep(world, ride, 'COMPLETE');
    await hand('reachability', 'set', true);
    await see('Llegaste');
    await press('4 estrellas', 'radio');
    await press('Enviar calificación');
    await app.getByText('Calificaste a tu conductor con 4/5').waitFor();
    await press('Volver a Inicio');
    await app.waitForURL((address) => address.pathname === '/passenger');
  },
  { sim: true },
);
