/*
 * Walks through the screens and sheets of drivers and passengers, and gathers in `barriers` what
 * keeps somebody from using them. Each journey compares that list with an empty one at its end, so
 * a finding doesn't stop the walk. `press` moves on, `judge` checks the present view, and `visit`
 * deals with a sheet and returns. Where a view depends on somebody else, the test changes the
 * service's world directly and waits until the open app shows it.
 */
import { rideForTest, takeStep } from '@/backend/dev/rideLevers';
import { raiseCharge } from '@/backend/fares/fareCharges';
import { momentOf, needJourney } from '@/backend/journeys/journeys';
import { orderOfRide, payOrder } from '@/backend/orders/orders';
import { createRide } from '@/backend/rides/rides';
import { signIn as signInByCall } from '@/backend/testing/people';
import { directionsOf } from '@/backend/town/trayectos';
import type { Unit } from '@/backend/units/unit';
import type { World } from '@/backend/world';
import type { StopChangeProposal } from '@/domain/rides';
import { ROUTE, workingUnit, ZONE_ID } from '@/testing/workingUnit';

import { barriersOn } from './barriers';
import { journey, PASSWORD } from './journey';
import { settle, walkWithKeys } from './keys';
import { signIn } from './signIn';

/**
 * These pages are only judged as they open. `security` and `support` aren't among them, since the
 * walk also opens sheets there.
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

/** Each with its own tabs, and the sheets that open from the last of them. */
const DRIVER_SECTIONS: [section: string, tabs: string[], sheets: (string | RegExp)[]][] = [
  ['Actividad', ['Ritmo', 'Registro'], []],
  ['Operar', [], [/^Ver mapa de/]],
  ['Perfil', [], ['Editar perfil', /Seguridad/, 'Cambiar foto de perfil']],
  ['Ganancias', ['Movimientos', 'Liquidaciones', 'Cobro'], ['Editar datos de cobro']],
  ['Inicio', [], []],
];

/**
 * The update is an offer: build 2 is the latest, but the minimum stays at 1 and nothing is forced.
 * That is why the test can put it off with "Más tarde".
 */
const NEWER_BUILD = {
  ok: true,
  android: { packageName: 've.kelto.app', latestBuild: 2, minimumBuild: 1, forceUpdate: false },
};

journey("a driver's sections and sheets are open to everybody", async ({ open, service }) => {
  // This must be set before the phone opens, so that the app's first question about updates gets
  // this answer.
  service.faults.next('/app-update', { body: JSON.stringify(NEWER_BUILD) });
  const phone = await open('driver', '/login', { dark: true });
  await settle(phone);
  const { barriers, judge, press, visit } = walkWithKeys(phone);
  await phone.app.getByRole('heading', { name: 'Nueva versión de Kelto' }).waitFor();
  await judge();
  await press('Más tarde');
  await judge();
  await signIn(phone, 'mixta@example.com', PASSWORD);

  await phone.hand('backButton', 'press');
  await phone.app.getByText('¿Salir de KELTO?').waitFor();
  await judge();
  await press('Seguir en KELTO');
  for (const question of ['Abrir centro de alertas', /^Demanda/, /^Ver qué falta/]) {
    await visit(question);
  }
  // "Inicio" is the last section of the list, so the loop ends at the home. The steps after it
  // rely on that, as they wait for the home to show the started work.
  for (const [section, tabs, sheets] of DRIVER_SECTIONS) {
    await press(section, 'tab');
    await judge();
    for (const tab of tabs) {
      await press(tab, 'tab');
      await judge();
    }
    for (const sheet of sheets) await visit(sheet);
  }

  // This second session of the same driver talks to the service directly, so the work starts
  // without the screen's doing.
  const { call } = await signInByCall(service, 'mixta');
  const [there] = directionsOf('trayecto-t-01');
  const unit = '/driver/units/unidad-mixta';
  // The sixth point of the direction's line goes along with the start. The journey then aims at
  // the zone of that same direction, so the two calls fit together.
  await call('POST', `${unit}/start`, { routeId: 'trayecto-t-01', ...there?.line[5] });
  await call('POST', `${unit}/kelto-journey`, { targetZoneId: there?.zoneId });
  // The home reads its account again when the driver comes back to it.
  await phone.hand('appState', 'set', 'background');
  await phone.hand('appState', 'set', 'active');
  await phone.app.getByText('Desliza para desconectar').waitFor();
  await judge();
  await phone.app.goto(new URL('/operation?unitId=unidad-mixta', phone.app.url()).href);
  await visit('Herramientas');
  await visit(/^Cambiar sentido/);
  await visit(/^Paradas y avisos/);
  expect(barriers).toEqual([]);
});

journey(
  "a passenger's sheets are open to everybody",
  async ({ open }) => {
    const phone = await open('passenger', '/passenger/register', { dark: true });
    await settle(phone);
    const { barriers, judge, press, visit } = walkWithKeys(phone);
    await visit('Elegir estado y ciudad de inicio');
    // The terms open from a checkbox, not from a button, so the role has to be given.
    await visit('Abrir términos para leer y aceptar', 'checkbox');

    const to = (path: string) => phone.app.goto(new URL(path, phone.app.url()).href);
    await to('/login');
    await signIn(phone, 'pasajera@example.com', PASSWORD);
    await to('/passenger');
    // Both introductions are skipped first, so that the view judged next is the home itself.
    await press('Omitir');
    await press('Omitir recorrido');
    await judge();
    await visit('Explorar mapa');
    await to('/passenger/tracking');
    await judge();

    await to('/passenger/profile');
    await judge();
    for (const page of PROFILE_PAGES) {
      await to(`/passenger/profile/${page}`);
      await judge();
    }
    await to('/passenger/profile/security');
    await visit(/^Cambiar contraseña/);
    await visit(/^Eliminar mi cuenta/);
    await to('/passenger/profile/support');
    await visit('Nueva consulta');
    // The closed conversation is opened from the list of resolved ones, so the tab has to change
    // first.
    await press(/^Resueltos/, 'tab');
    await press(/^Mi recarga/);
    await phone.app.getByText('Conversación cerrada').waitFor();
    await judge();
    expect(barriers).toEqual([]);
  },
  { sim: true },
);

/** A seat in one vehicle, and in the next one that fits: all that other screens hand over. */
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
/**
 * Unlike `AIMED`, this names a route and a zone but no vehicle.
 */
const AUTOMATIC = new URLSearchParams({ routeId: ROUTE.id, targetZoneId: ZONE_ID });

journey("a ride's request and its sheets are open to everybody", async ({ open, service }) => {
  const { world } = service;
  // This is called for its effect on the service. The journey runs without `sim`, so the test
  // itself takes the ride from step to step further down.
  workingUnit(service);
  const phone = await open('passenger', '/login', { dark: true });
  await settle(phone);
  const { barriers, judge, press, visit } = walkWithKeys(phone);
  await signIn(phone, 'pasajera@example.com', PASSWORD);
  const { app } = phone;
  const to = (path: string) => app.goto(new URL(path, app.url()).href);
  const see = (title: string) => app.getByRole('heading', { name: title }).waitFor();

  await to(`/passenger/automatic-request?${AUTOMATIC}`);
  await see('Forma de pago');
  await judge();
  await to(`/passenger/quick-request?${AIMED}`);
  await see('Forma de pago');
  await judge();
  await to('/passenger/routes');
  await press('Universidad');
  for (const step of ['Revisa tu ruta', 'Arma tu viaje', 'Forma de pago']) {
    await see(step);
    await judge();
    // This step needs a choice before the passenger can continue. The other two are passed with
    // what they already contain.
    if (step === 'Forma de pago')
      await app.getByRole('radio', { name: 'Saldo Kelto' }).press('Enter');
    await press('Continuar');
  }
  await see('Confirma tu Kelto');
  await judge();
  // The delay keeps the search on the screen for two seconds, which leaves time to judge it. The
  // refusal then leads back to the confirmation, so the ride has to be created in the world
  // afterwards.
  service.faults.next('/client/ride-requests', { status: 422, delayMs: 2000 });
  await press('Buscar Kelto');
  await see('Encontrando el mejor conductor');
  await judge();
  await see('Confirma tu Kelto');

  // The fields after the spread replace those of `rideForTest`. The payment method matters too,
  // since the sheet for "Pago móvil" is visited after the match.
  const ride = createRide(world, 'cuenta-pasajera', {
    ...rideForTest(world, { paymentMethod: 'PAGO_MOVIL' }),
    // They get off wherever it suits.
    destination: { label: 'Parada libre' },
    corridorDropoff: null,
  });
  await app.getByText('SOLICITUD ENVIADA').waitFor();
  await judge();

  // The order of the steps decides which sheets can be reached: identification, payment and
  // cancelling are visited before boarding, SOS and the point on the map after it.
  takeStep(world, ride, 'MATCH');
  await visit('Ver identificación del conductor');
  await visit(/Pago móvil/i);
  await visit('Cancelar viaje');
  takeStep(world, ride, 'BOARD');
  await visit('SOS');
  await visit('Seleccionar punto en el mapa');
  payOrder(world, orderOfRide(world, ride)!);
  await see('Pago confirmado');
  // The sheet must take the focus by itself. If the focus stayed behind it, the heading would be
  // visible but this wait would time out.
  await app.getByRole('dialog').locator(':focus').waitFor();
  await judge();
  await press('Entendido');
  takeStep(world, ride, 'COMPLETE');
  await app.getByRole('dialog').locator(':focus').waitFor();
  await judge();
  // Turning down the rating uncovers the view of the finished ride, which is judged as well.
  await press('Ahora no');
  await judge();
  expect(barriers).toEqual([]);
});

/**
 * The amounts must agree: 75 cents and 50 extra make 125. The caller passes the time of the
 * world's clock, so that the proposal stays open for one minute by the clock of the service.
 */
const anotherStop = (now: number): StopChangeProposal => ({
  id: 'cambio',
  status: 'REQUESTED',
  dest: { lat: 9.75, lng: -63.17, label: 'Hospital' },
  extraCents: 50,
  oldTotalCents: 75,
  newTotalCents: 125,
  seconds: 200,
  expiresAt: now + 60_000,
  itinerary: { plannedBranches: 1, remainingBranchSeconds: 200, affectedStops: 0 },
  otherPassengers: 0,
});

/** As the service does it for a driver who has been without passengers for a while. */
function adviseAnotherEnd(world: World, unit: Unit) {
  const expiresAt = world.clock.now() + 60_000;
  // The unit must have a journey by now. The advice is written straight into its current moment,
  // so the event below has to announce the change.
  momentOf(world, needJourney(world, unit)).guidance = {
    batchId: 'guia',
    status: 'OFFERED',
    expiresAt,
  };
  world.raise({ type: 'journey-changed', unit });
}

journey('what a driver settles with passengers is open to everybody', async ({ open, service }) => {
  const { world } = service;
  const unit = workingUnit(service);
  // Both requests exist before the driver's phone opens, so its first recommendation counts two
  // passengers. They pay in cash, which lets the driver register a payment by hand later.
  const [ride, other] = ['cuenta-pasajera', 'cuenta-vecindad-1'].map((id) =>
    createRide(world, id, rideForTest(world, { paymentMethod: 'CASH' })),
  );
  if (!ride || !other) throw new Error('Nobody asks for a ride');
  const phone = await open('driver', '/login', { dark: true });
  await settle(phone);
  const { app, page } = phone;
  const { barriers, judge, press, visit } = walkWithKeys(phone);
  // Unlike its namesakes in the other journeys, this waits for the focus to be inside the named
  // dialog, and then judges it.
  const see = async (title: string) => {
    await app.getByRole('dialog', { name: title }).locator(':focus').waitFor();
    await judge();
  };
  await signIn(phone, 'mixta@example.com', PASSWORD);

  // The recommendation has to reach the driver on other screens than that of the operation, so the
  // walk starts at an unrelated one.
  await app.goto(new URL('/reputation', app.url()).href);
  await see('2 pasajeros para tu recorrido');
  // Ignoring it only puts the sheet away. The requests stay open, and one is added from the
  // operation screen below.
  await press('Ignorar esta recomendación');
  await judge();

  await app.goto(new URL('/operation?unitId=unidad-mixta', app.url()).href);
  await press('Agregar al recorrido');
  await press(/^Cerrar$/);
  // One of the two requests has been added, so 2 - 1 = 1 is left.
  await press(/^1 solicitud compatible/);
  await app.getByRole('dialog').locator(':focus').waitFor();
  await judge();
  await page.keyboard.press('Escape');
  await press(/^Cerrar$/);
  await press('Llegué');
  await see('¿Ya llegaste al punto?');
  await press('Sí, avisar');
  await see('Esperando a Pasajera Kelto');
  await app.getByRole('dialog').getByRole('button', { name: 'Se montó' }).press('Enter');
  await press('Sí, está a bordo');
  await visit(/^Pasajera Kelto, 1 puestos/);
  // `visit` has left the sheet closed again, so it is opened once more to go on inside it.
  await press(/^Pasajera Kelto, 1 puestos/);
  await press('Registrar cobro recibido');
  await see('Confirma el cobro');
  await page.keyboard.press('Escape');

  world.rides.update(ride, { stopChange: anotherStop(world.clock.now()) });
  await app.getByRole('heading', { name: 'Solicitud de cambio de parada' }).waitFor();
  await judge();
  await press('Rechazar');

  // The advice is meant for a driver without passengers, so both rides must end before it is
  // given.
  takeStep(world, other, 'CANCEL');
  takeStep(world, ride, 'COMPLETE');
  adviseAnotherEnd(world, unit);
  await see('Dirígete a Tipuro');
  // The advice is declined, so the journey goes on and can be finished by hand below.
  await press(/^Ahora no/);
  await press('Herramientas');
  await press('Reportar');
  await see('Reportar incidencia');
  await page.keyboard.press('Escape');
  await press('Herramientas');
  await press(/^Finalizar jornada/);
  await press('Finalizar');
  await see('Resumen del recorrido');
  expect(barriers).toEqual([]);
  // The summary alone would only prove what the screen shows. This checks that the service has
  // ended the work too.
  expect(unit.workday).toBeNull();
});

journey("a passenger's money is open to everybody", async ({ open, service }) => {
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
  // Saying that nothing has been paid leaves the order open, so the sheet must go back to waiting.
  await press(/^No he pagado/);
  await app.getByRole('dialog').getByText('Esperando pago').waitFor();
  await judge();

  await to('/passenger/profile/subscription');
  await press('Filtrar');
  await judge();
  await to('/passenger/profile/notifications');
  await judge();

  await to('/passenger/wallet');
  await visit(/^Recargar saldo/);
  await press(/^Recargar saldo/);
  await press('Continuar');
  await press('Reportar pago');
  // No reference has been filled in, so sending must bring up the message below instead of a
  // report.
  await press('Enviar');
  await app.getByText('Ingresa una referencia válida.').waitFor();
  // Not `judge`: the order waits for its payment for as long as it is on the screen.
  barriers.push(...(await barriersOn(app)));
  await press('Cerrar recarga');
  // The next dialog comes from the service. This one must be gone first, or the two could overlap.
  await app.getByRole('dialog').waitFor({ state: 'detached' });

  const unit = world.units.get('unidad-mixta')!;
  // The charge of 75 cents is raised in the world while the wallet is open. Its dialog must appear
  // without a reload, and take the focus.
  raiseCharge(world, { accountId: 'cuenta-pasajera', unit, cents: 75 });
  await app.getByRole('dialog', { name: 'Solicitud de cobro' }).locator(':focus').waitFor();
  await judge();
  await press('Confirmar pago');
  await app.getByRole('heading', { name: 'PAGO EXITOSO' }).waitFor();
  await judge();
  expect(barriers).toEqual([]);
});
