import { rideForTest, takeStep } from '@/backend/dev/rideLevers';
import { momentOf, needJourney } from '@/backend/journeys/journeys';
import { createRide } from '@/backend/rides/rides';
import { signIn as signInByCall } from '@/backend/testing/people';
import { directionsOf } from '@/backend/town/trayectos';
import { postInterest } from '@/backend/tracking/following';
import type { Unit } from '@/backend/units/unit';
import type { World } from '@/backend/world';
import type { StopChangeProposal } from '@/domain/rides';
import { workingUnit } from '@/testing/workingUnit';

import { comesInSight } from './browser';
import { journey, PASSWORD } from './journey';
import { settle, walkWithKeys } from './keys';
import { signIn } from './signIn';

/** The sections of the driver's account, their tabs, and the sheets that the last tab opens. */
const DRIVER_SECTIONS: [section: string, tabs: string[], sheets: (string | RegExp)[]][] = [
  ['Actividad', ['Ritmo', 'Registro'], []],
  ['Operar', [], [/^Ver mapa de/]],
  ['Perfil', [], ['Editar perfil', /Seguridad/, 'Cambiar foto de perfil']],
  ['Ganancias', ['Movimientos', 'Liquidaciones', 'Cobro'], ['Editar datos de cobro']],
  ['Inicio', [], []],
];

const NEWER_BUILD = {
  ok: true,
  android: { packageName: 've.kelto.app', latestBuild: 2, minimumBuild: 1, forceUpdate: false },
};

journey("a driver's sections and sheets are accessible", async ({ open, service }) => {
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
  for (const [section, tabs, sheets] of DRIVER_SECTIONS) {
    await press(section, 'tab');
    await judge();
    for (const tab of tabs) {
      await press(tab, 'tab');
      await judge();
    }
    for (const sheet of sheets) await visit(sheet);
  }

  const { call } = await signInByCall(service, 'mixta');
  const [there] = directionsOf('trayecto-t-01');
  const unit = '/driver/units/unidad-mixta';
  await call('POST', `${unit}/start`, { routeId: 'trayecto-t-01', ...there?.line[5] });
  await call('POST', `${unit}/kelto-journey`, { targetZoneId: there?.zoneId });
  // The home loads its account again when the driver returns to it.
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

/**
 * Lets somebody wait at the other end of the trayecto, or the service would withdraw its advice.
 */
function awaitVehicleAtOtherEnd(world: World) {
  const back = directionsOf('trayecto-t-01')[1];
  const place = back?.line[0];
  if (!back || !place) throw new Error('The trayecto has no way back');
  postInterest(world, {
    ...place,
    id: 'cuenta-vecindad-2',
    zoneId: back.zoneId,
    seats: 4,
    comfort: 'ANY',
    expiresAt: world.clock.now() + 15 * 60_000,
  });
}

/**
 * Advises the driver to go to the other end, as the service does after a while without passengers.
 */
function adviseAnotherEnd(world: World, unit: Unit) {
  const expiresAt = world.clock.now() + 60_000;
  momentOf(world, needJourney(world, unit)).guidance = {
    batchId: 'guia',
    status: 'OFFERED',
    expiresAt,
  };
  world.raise({ type: 'journey-changed', unit });
}

journey('what a driver arranges with passengers is accessible', async ({ open, service }) => {
  const { world } = service;
  const unit = workingUnit(service);
  const [ride, other] = ['cuenta-pasajera', 'cuenta-vecindad-1'].map((id) =>
    createRide(world, id, rideForTest(world, { paymentMethod: 'CASH' })),
  );
  if (!ride || !other) throw new Error('Nobody asks for a ride');
  awaitVehicleAtOtherEnd(world);
  const phone = await open('driver', '/login', { dark: true });
  await settle(phone);
  const { app, page } = phone;
  const { barriers, judge, press, visit } = walkWithKeys(phone);
  const see = async (title: string) => {
    await app.getByRole('dialog', { name: title }).locator(':focus').waitFor();
    await judge();
  };
  await signIn(phone, 'mixta@example.com', PASSWORD);

  await app.goto(new URL('/reputation', app.url()).href);
  await see('2 pasajeros para tu recorrido');
  await press('Ignorar esta recomendación');
  await judge();

  await app.goto(new URL('/operation?unitId=unidad-mixta', app.url()).href);
  await press('Agregar al recorrido');
  await app.getByText('3 libres').waitFor();
  await press(/^Cerrar$/);
  await press(/^1 solicitud compatible/);
  await app.getByRole('dialog').locator(':focus').waitFor();
  await judge();
  await page.keyboard.press('Escape');
  await app.getByRole('dialog').waitFor({ state: 'detached' });
  await press(/^Cerrar$/);
  await press('Llegué');
  await see('¿Ya llegaste al punto?');
  await press('Sí, avisar');
  await see('Esperando a Pasajera Kelto');
  await page.setViewportSize({ width: 360, height: 640 });
  await comesInSight(app.getByRole('button', { name: 'Llamar a Pasajera Kelto' }));
  await comesInSight(app.getByRole('dialog').getByText('Se confirma después de abordar'));
  await page.setViewportSize({ width: 390, height: 844 });
  // The vehicle stands far from the passenger, who could otherwise not get on.
  world.rides.update(ride, { isArrivalFalse: false });
  await app.getByRole('dialog').getByRole('button', { name: 'Se montó' }).press('Enter');
  await press('Sí, está a bordo');
  await visit(/^Pasajera Kelto, 1 puestos/);
  await press(/^Pasajera Kelto, 1 puestos/);
  await press('Registrar cobro recibido');
  await see('Confirma el cobro');
  await page.keyboard.press('Escape');

  world.rides.update(ride, { stopChange: anotherStop(world.clock.now()) });
  await app.getByRole('heading', { name: 'Solicitud de cambio de parada' }).waitFor();
  await judge();
  await press('Rechazar');

  takeStep(world, other, 'CANCEL');
  takeStep(world, ride, 'COMPLETE');
  adviseAnotherEnd(world, unit);
  await see('Dirígete a Tipuro');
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
  expect(unit.workday).toBeNull();
});
