import { rideForTest, takeStep } from '@/backend/dev/rideLevers';
import { createRide } from '@/backend/rides/rides';
import { workingUnit } from '@/testing/workingUnit';

import { comesInSight } from './browser';
import { journey, PASSWORD } from './journey';
import { settle } from './keys';
import { signIn } from './signIn';

journey('a driver chooses a direction, goes online and ends the workday', async ({ open }) => {
  const driver = await open('driver', '/login');
  const { app, page, hand } = driver;
  await hand('location', 'setPermission', 'granted', 'granted');
  await hand('notifications', 'setPermission', 'granted');
  await signIn(driver, 'mixta@example.com', PASSWORD);

  const press = (name: string) => app.getByRole('button', { name }).click();
  async function slide(label: string, share = 1) {
    // For a moment after a dialog has closed, everything behind it ignores touches.
    await app.getByTestId('first-moment').waitFor({ state: 'detached' });
    const track = (await app.getByTestId('slide-track').boundingBox())!;
    const { x, y, width, height } = await restingKnob(label, track.x);
    await page.mouse.move(x + width / 2, y + height / 2);
    await page.mouse.down();
    const way = (track.width - width) * share;
    await page.mouse.move(x + width / 2 + way, y + height / 2, { steps: 8 });
    await page.mouse.up();
  }

  /** Waits for the knob, which springs back after a movement that was too short. */
  async function restingKnob(label: string, start: number) {
    const knob = app.getByRole('button', { name: label });
    for (;;) {
      const place = (await knob.boundingBox())!;
      if (place.x - start < 8) return place;
    }
  }

  await press('Ver qué falta para conectarte');
  await press('Hacia Tipuro');
  await app.getByText('Desliza para conectar').waitFor();
  await slide('Desliza para conectar', 0.5); // half the way isn't enough
  await slide('Desliza para conectar');
  await press('Operar sin aire');
  await app.getByText('DISPONIBLE').waitFor();

  await slide('Desliza para desconectar');
  await app.getByText('FUERA DE LÍNEA', { exact: true }).waitFor();
});

journey('a small phone shows the next stop and new requests at once', async ({ open, service }) => {
  const { world } = service;
  workingUnit(service);
  const ask = (who: string) => createRide(world, `cuenta-${who}`, rideForTest(world, {}));
  const aboard = ask('pasajera');
  // She has just got on where the phone is, and may be paying. So the new request is only a row.
  const meetingPoint = { ...aboard.meetingPoint, lat: 9.7509, lng: -63.1766 };
  world.rides.update(aboard, { meetingPoint });
  for (const step of ['MATCH', 'ARRIVE', 'BOARD'] as const) takeStep(world, aboard, step);
  takeStep(world, ask('vecindad-1'), 'MATCH');
  ask('vecindad-2');

  const phone = await open('driver', '/login');
  const { app, page } = phone;
  await page.setViewportSize({ width: 360, height: 568 });
  await settle(phone);
  await signIn(phone, 'mixta@example.com', PASSWORD);
  await app.goto(new URL('/operation?unitId=unidad-mixta', app.url()).href);
  await comesInSight(app.getByText(/^Recoge a Rosa/));
  await comesInSight(app.getByText('Pendiente de cobro'));
  await comesInSight(app.getByRole('button', { name: /^1 solicitud compatible/ }));
});
