import { journey } from './journey';

journey('the control beside the phone does to it what life does', async ({ open }) => {
  const { page, app } = await open('passenger');
  await page.setViewportSize({ width: 1280, height: 900 });

  await page.getByRole('button', { name: 'Tipuro' }).click();
  const place = await app.evaluate(() => localStorage.getItem('phone:place'));
  expect(JSON.parse(place ?? '')).toMatchObject({
    latitude: expect.closeTo(9.7893),
    longitude: expect.closeTo(-63.2014),
  });

  // A tapped message brings the app back, and the control shows it.
  await page.getByRole('combobox', { name: 'Notificaciones' }).selectOption('Permitido');
  await page.getByText('Minimizada').click();
  await page.getByRole('button', { name: 'Kelto cerca' }).click();
  const list = page.getByRole('list', { name: 'En el teléfono' });
  await list.getByRole('button', { name: 'Tu Kelto está cerca' }).click();
  await page.getByRole('radio', { name: 'Abierta', checked: true }).waitFor();

  // A new start of the app finds the phone as it is.
  await page.getByText('Sin internet').click();
  await page.getByRole('button', { name: 'Cerrar y abrir' }).click();
  await app.getByLabel('Elegir modo pasajero').waitFor();
  const isOnline = await app.evaluate(() =>
    fetch('/api/v1/app-update').then(
      () => true,
      () => false,
    ),
  );
  expect(isOnline).toBe(false);
});
