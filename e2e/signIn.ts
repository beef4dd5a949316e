import type { Screen } from './browser';

/** Fills in the driver's sign-in on the screen, and answers the offer of biometric sign-in. */
export async function signIn(
  { page, app }: Screen,
  email: string,
  password: string,
  quickWay: 'Ahora no' | 'Activar' = 'Ahora no',
) {
  await app.getByPlaceholder('Correo o teléfono').fill(email);
  await app.getByPlaceholder('Contraseña').fill(password);
  await app.getByLabel('Entrar a Kelto').click();
  const isPhone = app !== page.mainFrame();
  if (isPhone) await app.getByRole('button', { name: quickWay }).click();
  if (quickWay === 'Activar') await app.getByRole('button', { name: 'Poner mi dedo' }).click();
  await app.waitForURL((address) => address.pathname !== '/login');
}
