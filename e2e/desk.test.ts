import { journey } from './journey';

journey(
  'the controls next to the simulated phone change what the app finds on it',
  async ({ open, service }) => {
    const { page, app } = await open('passenger');
    await page.setViewportSize({ width: 1280, height: 900 });

    // The page starts with the codes from e-mails, for users who are waiting for one.
    await fetch(`${service.apiUrl}/auth/forgot-password`, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify({ email: 'pasajera@example.com' }),
    });
    const [mail] = service.outbox;
    await page.getByRole('group').first().getByText(mail!.code).waitFor();

    await page.getByRole('button', { name: 'Tipuro' }).click();
    const place = await app.evaluate(() => localStorage.getItem('phone:place'));
    expect(JSON.parse(place ?? '')).toMatchObject({
      latitude: expect.closeTo(9.7893),
      longitude: expect.closeTo(-63.2014),
    });

    // A tapped notification brings the app back, and the controls show it.
    await page.getByRole('combobox', { name: 'Notificaciones' }).selectOption('Permitido');
    await page.getByText('Minimizada').click();
    await page.getByRole('button', { name: 'Kelto cerca' }).click();
    const list = page.getByRole('list', { name: 'En el teléfono' });
    await list.getByRole('button', { name: 'Tu Kelto está cerca' }).click();
    await page.getByRole('radio', { name: 'Abierta', checked: true }).waitFor();

    // After a restart, the app finds the phone as it was.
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
  },
  { devLevers: true },
);

journey('the page around the phone waits for a service that doesn’t answer', async ({ open }) => {
  const { page } = await open('passenger', '/mode');
  await page.setViewportSize({ width: 1280, height: 900 });
  const carousel = page.frameLocator('iframe').getByLabel('Elegir modo pasajero');
  await carousel.waitFor();
  await page.context().setOffline(true);
  await page.getByRole('button', { name: 'Cerrar y abrir' }).click();
  await page.getByText('El servicio no responde').waitFor();
  await page.context().setOffline(false);
  await carousel.waitFor();
  await page.getByText('El servicio no responde').waitFor({ state: 'hidden' });
});

journey('the app survives opening a screen while it goes back', async ({ open }) => {
  const { page, app } = await open('passenger', '/mode');
  await app.evaluate(() => location.assign('/passenger/login'));
  await app.getByText('Regístrate').waitFor();
  await app.evaluate(() => {
    const { keltoPhone } = window as unknown as { keltoPhone: { backButton: { press(): void } } };
    keltoPhone.backButton.press();
    setTimeout(() => history.pushState(null, '', '/passenger/register'), 3);
  });
  await page.waitForTimeout(500);
});
