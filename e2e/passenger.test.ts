/*
 * Follows a new passenger from the guide through registration, e-mail code, permissions and tour,
 * up to a session that is ended from another sign-in. Access tokens last two seconds here, so the
 * app has to renew its session along the way. The journey reads the code from the service's outbox
 * and counts the renewals in the service.
 */
import { signIn } from '@/backend/testing/people';

import type { Screen } from './browser';
import { journey } from './journey';

/**
 * The keys are the fields' placeholders, which must match exactly. If several fields share one,
 * the first is filled.
 */
async function fill({ app }: Screen, values: Record<string, string>) {
  for (const [placeholder, value] of Object.entries(values)) {
    await app.getByPlaceholder(placeholder, { exact: true }).first().fill(value);
  }
}

journey(
  'a new passenger registers and gets the tour, until the session is ended elsewhere',
  async ({ open, service }) => {
    const phone = await open('passenger', '/passenger');
    const { app } = phone;
    const press = (name: string) => app.getByRole('button', { name, exact: true }).click();

    await press('Continuar');
    await app.getByText('Elige adónde quieres ir').waitFor();
    await phone.page.waitForTimeout(400); // the guide ignores touches while it turns the page
    await press('Omitir');
    await app.getByText('Regístrate').click();

    await fill(phone, {
      'Nombre y apellido': 'Ana Pérez',
      'nombre@correo.com': 'Ana@Example.com',
      '0414 000 0000': '0426 700 1234',
      'Mínimo 6 caracteres': 'secreta1',
      'Repite tu contraseña': 'secreta1',
    });
    await press('Elegir estado y ciudad de inicio');
    await app.getByText('Monagas', { exact: true }).click();
    await app.getByText('Maturín', { exact: true }).click();
    await app.getByRole('checkbox').click();
    await app.getByText('Acepto los términos y condiciones de pasajero.').click();
    await press('Aceptar y continuar');
    await press('Enviar código');

    // The passenger leaves the app to read the e-mail, and the phone closes it in the meantime.
    await app.getByPlaceholder('000000').waitFor();
    // This loads the app anew from its start address. It can return to the code's screen only with
    // what it has stored.
    await app.goto(new URL('/', app.url()).href);
    // Takes the latest message. Without one, the code stays empty and the verification fails.
    await app.getByPlaceholder('000000').fill(service.outbox.at(-1)?.code ?? '');
    await press('Verificar y entrar');

    await app.getByRole('tab', { name: 'Saldo' }).waitFor();
    // The phone asks one question after the other, in the order of the app's requests.
    const allow = (subject: RegExp) =>
      app
        .getByRole('alertdialog', { name: subject })
        .getByRole('button', { name: 'Permitir', exact: true })
        .click();
    // Both clicks wait at the same time, so either question may come first. Awaiting them in a
    // fixed order would hang if the other dialog came first.
    await Promise.all([allow(/ubicación/), allow(/notificaciones/)]);
    await app.getByText('Dos formas de viajar').waitFor();
    // Steps 2 to 6 make five presses, and the last explanation then has a different button.
    for (let step = 2; step <= 6; step += 1) await press('Siguiente explicación');
    await press('Finalizar recorrido');
    await app.getByLabel('Viajar con Kelto').click();
    await app.waitForURL('**/passenger/routes');

    // The session has been renewed several times by now, and the passenger hasn't noticed.
    expect(service.faults.calls('/auth/refresh')).toBeGreaterThan(1);

    const elsewhere = await signIn(service, 'ana@example.com', 'secreta1');
    await elsewhere.call('POST', '/client/security/revoke-sessions');
    // The session is already over when the app is left. On the way back, the app must notice this,
    // go to `/mode` and say why.
    await phone.hand('app', 'leave');
    await press('Kelto sigue abierta. Toca para volver.');
    await app.waitForURL('**/mode');
    await app.getByText('Tu sesión venció').waitFor();
  },
  { accessTokenSeconds: 2 },
);
