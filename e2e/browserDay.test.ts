import { rideForTest } from '@/backend/dev/rideLevers';
import { createRide } from '@/backend/rides/rides';
import { sampleRide } from '@/backend/seeds/sampleRide';
import { directionsOf } from '@/backend/town/trayectos';

import { barriersOn } from './barriers';
import { comesInSight } from './browser';
import { journey, PASSWORD } from './journey';
import { signIn } from './signIn';

journey(
  'a driver starts work, picks up a passenger and takes cash in a browser, by keyboard',
  async ({ open, service }) => {
    const { page, app, hand, ...browser } = await open('web', '/login', { dark: true });
    await page.emulateMedia({ reducedMotion: 'reduce' });
    await page.setViewportSize({ width: 360, height: 640 });
    const barriers: string[] = [];
    const judge = async () => barriers.push(...(await barriersOn(app)));
    const press = (name: string | RegExp) =>
      page.getByRole('button', { name, disabled: false }).first().press('Enter');

    /** Checks a dialog, and answers it. */
    const answer = async (name: string) => {
      await page.getByRole('dialog').locator(':focus').waitFor();
      await judge();
      const button = page.getByRole('dialog').getByRole('button', { name, exact: true });
      await button.press('Enter');
      await button.waitFor({ state: 'detached' });
    };

    await signIn({ page, app, hand, ...browser }, 'mixta@example.com', PASSWORD);
    await page.goto(new URL('/operation', page.url()).href);
    await press('Centro → Tipuro');
    await answer('Hacia Tipuro');
    // As if the home had led here, and this screen to itself and to another one.
    await page.evaluate(() => {
      history.replaceState(history.state, '', '/home');
      for (const path of ['/operation?unitId=1', '/operation', '/agenda']) {
        history.pushState(history.state, '', path);
      }
      history.back();
    });
    await page.waitForURL('**/operation');

    const dialog = page.getByRole('dialog');
    /** The browser's back button closes a question, but doesn't leave the screen. */
    const goBackFrom = async (question: string) => {
      await press(question);
      await dialog.waitFor();
      await page.goBack();
      await dialog.waitFor({ state: 'detached' });
      await page.waitForURL('**/operation');
    };
    await goBackFrom('Iniciar jornada');
    await press('Iniciar jornada');
    await answer('Iniciar jornada');
    await page.getByText('GPS ACTIVO').waitFor();

    const [stop] = directionsOf('trayecto-t-01')[0]?.line ?? [];
    if (!stop) throw new Error('The trayecto has no line');
    const meetingPoint = { ...stop, label: 'Plaza' };
    const ride = createRide(
      service.world,
      'cuenta-pasajera',
      sampleRide({ origin: meetingPoint, meetingPoint }),
    );
    await hand('location', 'moveTo', { latitude: stop.lat, longitude: stop.lng });
    await press(/1 pasajeros compatibles/);
    await comesInSight(page.getByRole('button', { name: 'Aceptar' }));
    await judge();
    await press('Aceptar');
    await answer('Aceptar');
    await comesInSight(page.getByRole('button', { name: 'Marcar llegada' }));

    await goBackFrom('Marcar llegada');
    await page.goForward();
    await page.waitForURL('**/operation');
    const hint = page.getByText('Pausa o finaliza tu jornada').first();
    expect(await hint.count()).toBe(0);
    await page.goBack();
    await hint.waitFor();

    for (const action of ['Marcar llegada', 'Confirmar abordaje']) {
      await press(action);
      await answer('Confirmar');
    }
    await press(/^Pasajera Kelto, 1 puestos/);
    await answer('Confirmar dinero recibido');
    await answer('Recibí el pago');
    await page.getByText('Pago confirmado por KELTO.').first().waitFor();
    expect(ride.paymentStatus).toBe('PAID');

    for (const who of ['sinfoto', 'vecindad-1']) {
      createRide(service.world, `cuenta-${who}`, rideForTest(service.world, {}));
    }
    await press('Aceptar recomendación');
    await answer('Aceptar');
    await page.getByRole('button', { name: 'No lo recogí' }).first().waitFor();
    await comesInSight(page.getByRole('button', { name: 'Marcar llegada' }));
    await press('Marcar llegada');
    await answer('Confirmar');
    await comesInSight(page.getByRole('button', { name: 'Confirmar abordaje' }));
    await judge();
    expect(barriers).toEqual([]);
  },
);
