import { journeyOf } from '@/backend/journeys/journeys';
import { cancelByPassenger, createRide, matchRide } from '@/backend/rides/rides';
import { sampleRide } from '@/backend/seeds/sampleRide';
import { workingUnit } from '@/testing/workingUnit';

import { journey, PASSWORD } from './journey';
import { signIn } from './signIn';

journey(
  'the driver’s home in a browser follows a unit that another device runs',
  async ({ open, service }) => {
    const browser = await open('web', '/login');
    const { page, hand } = browser;
    await page.context().grantPermissions(['notifications']);
    await signIn(browser, 'mixta@example.com', PASSWORD);
    await page.goto(new URL('/home', page.url()).href);
    await page.getByText('Preparar jornada').waitFor();
    const offer = page.getByText('Recibe avisos de tus viajes');
    await page.getByText('Activar').click();
    await offer.waitFor({ state: 'hidden' });

    const unit = workingUnit(service);
    await page.getByText('Abrir mapa de operación').waitFor({ timeout: 30_000 });
    const { world } = service;
    const ride = createRide(world, 'cuenta-pasajera', sampleRide());
    matchRide(world, ride, unit, journeyOf(world, unit)?.id);
    await page.getByLabel('Abrir centro de alertas').click();
    // The message arrives through the driver's channel, and as a push to the browser's worker.
    const assigned = page.getByText('Pasajero asignado');
    await assigned.nth(1).waitFor();
    cancelByPassenger(world, ride);
    await assigned.first().waitFor({ state: 'hidden' });
    await page.keyboard.press('Escape');

    const warning = page.getByText('No confirmes viajes ni pagos');
    await hand('reachability', 'set', false);
    await warning.waitFor();
    await hand('reachability', 'set', true);
    await warning.waitFor({ state: 'hidden' });
    await page.getByText('No pudimos cargar tu operación').waitFor({ state: 'hidden' });
  },
);
