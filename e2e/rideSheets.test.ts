import { rideForTest, takeStep } from '@/backend/dev/rideLevers';
import { setJourney } from '@/backend/journeys/journeys';
import { orderOfRide, payOrder } from '@/backend/orders/orders';
import { createRide } from '@/backend/rides/rides';
import { ROUTE, workingUnit, ZONE_ID } from '@/testing/workingUnit';

import { journey, PASSWORD } from './journey';
import { settle, walkWithKeys } from './keys';
import { signIn } from './signIn';

/** The parameters for a ride with a certain vehicle, and with the next one that fits. */
const AIMED = new URLSearchParams({
  quickNonce: '1',
  quickUnitId: 'unidad-mixta',
  quickJourneyId: 'jornada',
  quickTargetZoneId: ZONE_ID,
  quickFlexible: '1',
  originMapLat: '9.7509',
  originMapLng: '-63.1766',
  destinationMapLat: '9.78',
  destinationMapLng: '-63.2',
});
const AUTOMATIC = new URLSearchParams({ routeId: ROUTE.id, targetZoneId: ZONE_ID });

journey("a ride's request and its sheets are accessible", async ({ open, service }) => {
  const { world } = service;
  const unit = workingUnit(service);
  const phone = await open('passenger', '/login', { dark: true });
  await settle(phone);
  const { barriers, judge, press, visit } = walkWithKeys(phone);
  await signIn(phone, 'pasajera@example.com', PASSWORD);
  const { app } = phone;
  const to = (path: string) => app.goto(new URL(path, app.url()).href);
  const see = (title: string) => app.getByRole('heading', { name: title }).waitFor();

  service.faults.next('/client/ride-requests/preview', { delayMs: 2000 });
  await to(`/passenger/automatic-request?${AUTOMATIC}`);
  await see('Forma de pago');
  await judge();
  // A press that leads nowhere renders its reason again, which screen readers notice.
  const reason = app.getByRole('status').getByText('Selecciona el método de pago para continuar.');
  const before = await reason.elementHandle();
  await press('Buscar Kelto');
  await app.waitForFunction((node) => node?.isConnected === false, before);
  await reason.waitFor();
  // The page scrolls to the methods, which were out of sight.
  const method = app.getByRole('radio', { name: /^Saldo KELTO/ });
  await app.waitForFunction(isInSight, await method.elementHandle());
  await method.press('Enter');
  await press('Buscar Kelto');
  // A busy button must keep the focus. Otherwise, screen reader users would be sent back to the
  // start of the page.
  await app.locator('[aria-label="Buscar Kelto"][aria-disabled=true]:focus').waitFor();
  await to(`/passenger/quick-request?${AIMED}`);
  await see('Forma de pago');
  await judge();
  // The only vehicle would pass before the passenger can be at the trayecto. If it is full, and isn't
  // known to come back, there is a price.
  setJourney(world, unit, { manualFull: true, turnsByItself: false });
  await to('/passenger/routes');
  await press('Universidad');
  for (const step of ['Revisa tu ruta', 'Arma tu viaje', 'Forma de pago']) {
    await see(step);
    await judge();
    if (step === 'Forma de pago')
      await app.getByRole('radio', { name: 'Saldo Kelto' }).press('Enter');
    await press('Continuar');
  }
  // The last step has a new button, so the heading of the step takes the old one's focus.
  await app.locator(':focus', { hasText: 'Confirma tu Kelto' }).waitFor();
  await judge();
  service.faults.next('/client/ride-requests', { status: 422, delayMs: 2000 });
  await press('Buscar Kelto');
  await see('Encontrando el mejor conductor');
  await judge();
  await see('Confirma tu Kelto');
  // In a low window, such as half of a phone's screen, the tab bar must not cover the button.
  await phone.page.setViewportSize({ width: 390, height: 420 });
  const request = await app.getByRole('button', { name: 'Buscar Kelto' }).elementHandle();
  await app.waitForFunction(isInSight, request);
  await phone.page.setViewportSize({ width: 390, height: 844 });

  setJourney(world, unit, { manualFull: false });
  const ride = createRide(world, 'cuenta-pasajera', {
    ...rideForTest(world, { paymentMethod: 'PAGO_MOVIL' }),
    // The passenger gets off wherever it suits them.
    destination: { label: 'Parada libre' },
    corridorDropoff: null,
  });
  await app.getByText('SOLICITUD ENVIADA').waitFor();
  await judge();

  takeStep(world, ride, 'MATCH');
  await visit('Ver identificación del conductor');
  await visit(/Pago móvil/i);
  await visit('Cancelar viaje');
  takeStep(world, ride, 'BOARD');
  await visit('SOS');
  await visit('Seleccionar punto en el mapa');
  payOrder(world, orderOfRide(world, ride)!);
  await see('Pago confirmado');
  await app.getByRole('dialog').locator(':focus').waitFor();
  await judge();
  await press('Entendido');
  await visit(/Cambiar parada/);
  // The confirmation takes the place of its button, and the focus.
  for (const [ask, agree, done] of [
    ['Próxima parada segura', 'Avisar', 'Parada solicitada'],
    [/^Ya me bajé/, 'Ya nos bajamos', 'Aviso de bajada enviado'],
  ] as const) {
    await press(ask);
    await press(agree);
    await app.locator(':focus', { hasText: done }).waitFor();
  }
  takeStep(world, ride, 'COMPLETE');
  await app.getByRole('dialog').locator(':focus').waitFor();
  await judge();
  await press('Ahora no');
  await judge();
  await press('SOS');
  // If no call for help arrives, the phone can still call the passenger's contact.
  service.faults.next(`/client/ride-requests/${ride.id}/emergency`, { status: 422 });
  await press('Activar SOS ahora');
  await app.getByRole('button', { name: 'Llamar a mi contacto de emergencia' }).waitFor();
  // Screen reader users must hear that help has been called.
  await press('Activar SOS ahora');
  await app.getByRole('dialog').getByRole('status').getByText('SOS activado').waitFor();
  expect(barriers).toEqual([]);
});

function isInSight(node: Element | null): boolean {
  if (!node) return false;
  const { x, y, width, height } = node.getBoundingClientRect();
  return node.contains(document.elementFromPoint(x + width / 2, y + height / 2));
}
