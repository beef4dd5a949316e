/*
 * Walks through a passenger's sheets, profile pages and payments with the keyboard, in a dark
 * look, and gathers accessibility barriers on the way. `press` goes on, `judge` checks what is
 * showing, and `visit` opens, checks and closes a sheet. Barriers pile up in one list that is
 * compared only at the end, so a failure shows those of the whole walk. Wait for a new state
 * before judging it, or the previous one is checked instead.
 */
import { raiseCharge } from '@/backend/fares/fareCharges';

import { barriersOn } from './barriers';
import { comesInSight } from './browser';
import { journey, PASSWORD } from './journey';
import { settle, walkWithKeys } from './keys';
import { signIn } from './signIn';

/**
 * These pages are just opened and judged. Those with sheets or further steps, such as `security`
 * and `support`, have their own lines below.
 */
const PROFILE_PAGES = [
  'edit',
  'legal',
  'preferences',
  'social',
  'favorite-drivers',
  'favorites',
  'trips',
  'referrals',
  'reputation',
];
journey(
  "a passenger's sheets are accessible",
  async ({ open }) => {
    const phone = await open('passenger', '/passenger/register', { dark: true });
    // Must come before the walk, so that no permission question or half-finished fade gets in its
    // way.
    await settle(phone);
    const { barriers, judge, press, visit } = walkWithKeys(phone);
    await visit('Elegir estado y ciudad de inicio');
    await visit('Abrir términos para leer y aceptar', 'checkbox');

    // Loads the path as a new page on the app's own origin, which also drops any sheet still open.
    const to = (path: string) => phone.app.goto(new URL(path, phone.app.url()).href);
    await to('/login');
    await signIn(phone, 'pasajera@example.com', PASSWORD);
    await to('/passenger');
    await press('Omitir');
    await press('Omitir recorrido');
    await judge();
    await visit('Explorar mapa');
    // A vehicle's card, and where the passenger wants to get off.
    await press(/\d puestos?$/);
    // The card may say either, depending on the vehicle's state. The wait makes sure that the card
    // is there when it is judged.
    await phone.app.getByText('Siguiendo').or(phone.app.getByText('Seleccionado')).waitFor();
    await judge();
    await press('Personalizar destino en el mapa');
    await phone.app.getByRole('heading', { name: 'Solicitar puestos' }).waitFor();
    await press('En mi destino', 'radio');
    await judge();
    await to('/passenger/tracking');
    await judge();

    await to('/passenger/profile');
    await judge();
    for (const page of PROFILE_PAGES) {
      await to(`/passenger/profile/${page}`);
      await judge();
    }
    // Nothing is saved without this button. On a small phone, it appears below the edge.
    await phone.page.setViewportSize({ width: 360, height: 640 });
    await to('/passenger/profile/preferences');
    // Changing a setting gives the page something to save. The change itself is dropped, as the
    // next address is loaded without pressing the button.
    await phone.app.getByRole('switch', { name: 'Modo silencioso' }).click();
    await comesInSight(phone.app.getByRole('button', { name: 'Guardar cambios' }));
    // Back to the usual size, so that the remaining pages are judged like the earlier ones.
    await phone.page.setViewportSize({ width: 390, height: 844 });
    await to('/passenger/profile/security');
    await visit(/^Cambiar contraseña/);
    await visit(/^Eliminar mi cuenta/);
    await to('/passenger/profile/support');
    await visit('Nueva consulta');
    await press(/^Resueltos/, 'tab');
    await press(/^Mi recarga/);
    await phone.app.getByText('Conversación cerrada').waitFor();
    await judge();
    expect(barriers).toEqual([]);
  },
  { sim: true },
);
journey("a passenger's payments are accessible", async ({ open, service }) => {
  const { world } = service;
  const phone = await open('passenger', '/login', { dark: true });
  await settle(phone);
  const { barriers, judge, press, visit } = walkWithKeys(phone);
  await signIn(phone, 'pasajera@example.com', PASSWORD);
  const { app } = phone;
  const to = (path: string) => app.goto(new URL(path, app.url()).href);

  await to('/passenger/activity');
  await judge();
  await press('Movimientos', 'tab');
  await press(/Pago pendiente/);
  await judge();
  await press('Pagar viaje');
  await press('Generar orden de pago');
  await judge();
  await press(/^No he pagado/);
  // The order must have reached this state first, or `judge` could still see the previous step.
  await app.getByRole('dialog').getByText('Esperando pago').waitFor();
  await judge();

  await to('/passenger/profile/subscription');
  await press('Filtrar');
  await judge();
  await to('/passenger/profile/notifications');
  await judge();

  await to('/passenger/wallet');
  await visit(/^Recargar saldo/);
  // `visit` has closed the sheet again with Escape, so it has to be opened a second time to go on
  // to an order.
  await press(/^Recargar saldo/);
  await press('Continuar');
  // `judge` would wait until there is no spinner, but an order shows one until it is paid.
  const judgeOrder = async () => barriers.push(...(await barriersOn(app)));
  await press('Cancelar orden');
  const question = app.getByRole('dialog', { name: '¿Cancelar esta orden?' });
  // The focus inside the question shows that it has opened and taken over from the order behind
  // it.
  await question.locator(':focus').waitFor();
  await judgeOrder();
  await press('Mantener orden');
  await press('Reportar pago');
  // Sent without a reference on purpose: the form with its error message has to be accessible,
  // too.
  await press('Enviar');
  await app.getByText('Ingresa una referencia válida.').waitFor();
  await judgeOrder();
  await press('Cerrar recarga');
  await app.getByRole('dialog').waitFor({ state: 'detached' });

  const unit = world.units.get('unidad-mixta')!;
  // Raised directly in the service, without any press on the phone. The request for 75 cents must
  // appear by itself and take the focus.
  raiseCharge(world, { accountId: 'cuenta-pasajera', unit, cents: 75 });
  await app.getByRole('dialog', { name: 'Solicitud de cobro' }).locator(':focus').waitFor();
  await judge();
  await press('Confirmar pago');
  await app.getByRole('heading', { name: 'PAGO EXITOSO' }).waitFor();
  await judge();
  expect(barriers).toEqual([]);
});
