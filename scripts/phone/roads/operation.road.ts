import { createRide } from '@/backend/rides/rides';
import { sampleRide } from '@/backend/seeds/sampleRide';
import { directionsOf } from '@/backend/town/trayectos';
import { PREFERRED_MODE_KEY } from '@/core/storage/keys';

import { road } from '../road';

const UNIT = '/driver/units/unidad-mixta';
const ROUTE = 'trayecto-t-01';

road('a driver at work takes a passenger aboard', async (stage) => {
  const { service, memory, start, signIn } = stage;
  const driver = await signIn('mixta');
  memory.secure.set(PREFERRED_MODE_KEY, 'driver');
  const [there] = directionsOf(ROUTE);
  await driver.call('POST', `${UNIT}/start`, { routeId: ROUTE, ...there?.line[5] });
  await driver.call('POST', `${UNIT}/kelto-journey`, { targetZoneId: there?.zoneId });

  const { views, sees } = start();
  views.open();
  await sees('Abrir viaje en curso');
  views.press('Abrir viaje en curso');
  await sees('AUTOPILOTO ACTIVO');
  createRide(service.world, 'cuenta-pasajera', sampleRide());
  for (const step of ['Agregar al recorrido', 'Llegué', 'Sí, avisar']) {
    await sees(step);
    views.press(step);
  }
  await sees('TIEMPO DE ESPERA');
  views.press('Se montó');
  await sees('Sí, está a bordo');
  views.press('Sí, está a bordo');
  await sees('Pasajeros a bordo');
});
