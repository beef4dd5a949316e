import type { Screen } from './browser';

/** Fills in the driver's sign-in, which is on the screen, and declines the quick way in. */
export async function signIn({ page, app }: Screen, email: string, password: string) {
  await app.getByPlaceholder('Correo o teléfono').fill(email);
  await app.getByPlaceholder('Contraseña').fill(password);
  await app.getByLabel('Entrar a Kelto').click();
  const isPhone = app !== page.mainFrame();
  if (isPhone) await app.getByRole('button', { name: 'Ahora no' }).click();
  await app.waitForURL((address) => address.pathname !== '/login');
}
