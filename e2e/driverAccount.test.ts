import { rideForTest, takeStep } from '@/backend/dev/rideLevers';
import { createRide } from '@/backend/rides/rides';
import { workingUnit } from '@/testing/workingUnit';

import { journey, PASSWORD } from './journey';
import { settle, walkWithKeys } from './keys';
import { signIn } from './signIn';

/** The pickers in each step of the application. */
const STEPS: [step: string, pickers: RegExp[]][] = [
  ['Datos personales', [/^Fecha de nacimiento/, /^Estado/, /^Ciudad/]],
  ['Licencia', [/^Grado de licencia/]],
  ['Vehículo', []],
  ['Cobro', [/^Banco de cobro/]],
  ['Revisión', [/^Leer y aceptar términos/]],
];

journey('the driver application is accessible', async ({ open }) => {
  const phone = await open('driver', '/login', { dark: true });
  await settle(phone);
  const { app } = phone;
  const { barriers, judge, press, visit } = walkWithKeys(phone);
  const see = (title: string) => app.getByRole('heading', { name: title, exact: true }).waitFor();
  await signIn(phone, 'postulante@example.com', PASSWORD);
  await app.getByText('Datos por corregir').waitFor();
  await judge();
  await press('Corregir postulación');
  for (const [step, pickers] of STEPS) {
    await see(step);
    await judge();
    for (const picker of pickers) await visit(picker);
    if (step !== 'Revisión') await press('Continuar');
  }
  await press('Atrás');
  await see('Cobro');
  expect(barriers).toEqual([]);
});

// Each letter shortens the list, and the browser then scrolls it.
journey('a search keeps the focus after its list was scrolled', async ({ open }) => {
  const browser = await open('web', '/login');
  const { app, page } = browser;
  await signIn(browser, 'postulante@example.com', PASSWORD);
  await app.getByText('Corregir postulación').click();
  await app.getByRole('button', { name: /^Estado/ }).click();
  await app.getByText('Zulia', { exact: true }).scrollIntoViewIfNeeded();
  const search = app.getByPlaceholder('Buscar en la lista');
  await search.click();
  await page.keyboard.type('zul', { delay: 50 });
  expect(await search.inputValue()).toBe('zul');
});

journey("a driver's reputation, support and alerts are accessible", async (stage) => {
  const { open, service } = stage;
  const { world } = service;
  workingUnit(service);
  const ride = createRide(world, 'cuenta-pasajera', rideForTest(world, { paymentMethod: 'CASH' }));
  for (const step of ['MATCH', 'BOARD', 'COMPLETE'] as const) takeStep(world, ride, step);
  const phone = await open('driver', '/login', { dark: true });
  await settle(phone);
  const { app } = phone;
  const { barriers, judge, press, visit } = walkWithKeys(phone);
  const to = (path: string) => app.goto(new URL(path, app.url()).href);
  await signIn(phone, 'mixta@example.com', PASSWORD);

  await to('/reputation');
  await press(/^Pasajera Kelto/);
  await press('3 estrellas');
  await judge();
  await press('Enviar calificación');
  await app.getByRole('dialog').locator(':focus').waitFor();
  await judge();

  await to('/support');
  await visit('Reportar pago pendiente');
  await visit('Nueva conversación');
  await press('Iniciar conversación');
  await app.getByPlaceholder('Cuéntanos qué ocurre…').fill('Mi unidad no aparece.');
  await press('Abrir chat');
  await app.getByText('Mi unidad no aparece.').waitFor();
  await judge();

  await to('/whatsapp');
  await press('Generar código de vinculación');
  await app.getByText(/^VINCULAR/).waitFor();
  await judge();
  const account = world.accounts.find('mixta@example.com')!;
  const whatsApp = { rideAlerts: true, driverAlerts: false, linkedAt: 0 };
  world.accounts.update(account, { whatsApp });
  await press(/^Ya envié/);
  await press('Desvincular WhatsApp');
  await judge();
  expect(barriers).toEqual([]);
});
