import { createRide } from '@/backend/rides/rides';
import { sampleRide } from '@/backend/seeds/sampleRide';
import { directionsOf } from '@/backend/town/trayectos';
import { PREFERRED_MODE_KEY } from '@/core/storage/keys';
import { workingUnit } from '@/testing/workingUnit';

import { flow, type Stage, until } from '../flow';

const UNIT = 'unidad-mixta';
const OPERATION = { launchUrl: `kelto://operation?unitId=${UNIT}` };
const ROUTE = 'trayecto-t-01';
const [there] = directionsOf(ROUTE);
const line = there?.line ?? [];
const STOP = 60;
const NOTE = 'Describe brevemente lo que ocurre (opcional)';

async function signInDriver({ memory, signIn }: Stage) {
  memory.secure.set(PREFERRED_MODE_KEY, 'driver');
  return signIn('mixta');
}

flow('the driver’s map opens in the navigation library’s own view', async (stage) => {
  await signInDriver(stage);
  const { views, sees } = stage.start(OPERATION);
  views.open();
  await sees('Preparando navegación…');
  await sees('Explorar mapa manualmente');
});

flow('the map shows the phone’s position as soon as it has the permission', async (stage) => {
  await signInDriver(stage);
  let granted = false;
  let allow = () => {};
  const permission = async () => ({ granted, canAskAgain: true, status: 'denied' });
  const { views, sees } = stage.start({
    ...OPERATION,
    expoAnswers: {
      ExpoLocation: {
        getForegroundPermissionsAsync: permission,
        requestForegroundPermissionsAsync: () =>
          new Promise((resolve) => {
            allow = () => {
              granted = true;
              resolve(permission());
            };
          }),
      },
    },
  });
  views.open();
  await sees('Explorar mapa manualmente');
  await until('the map’s own dot', () => {
    allow();
    return views.views().some(({ props }) => props.myLocationEnabled === true);
  });
});

flow('the first tap on a kind of incident counts while the keyboard is open', async (stage) => {
  await signInDriver(stage);
  const { world } = stage.service;
  workingUnit(stage.service);
  const { views, tap, sees } = stage.start(OPERATION);
  views.open();
  await tap('Herramientas', 'Reportar');
  await sees(NOTE);
  views.write(NOTE, 'Cayó un árbol');
  await tap('Vía cerrada', 'Enviar reporte');
  await until('the report', () => world.incidents.all().length > 0);
  expect(world.incidents.all()).toMatchObject([{ type: 'ROAD_CLOSED', note: 'Cayó un árbol' }]);
});

flow('the driver sees every turn instruction', async (stage) => {
  const { service, memory, start } = stage;
  const { call } = await signInDriver(stage);
  await call('POST', `/driver/units/${UNIT}/start`, { routeId: ROUTE, ...line[0] });
  const journey = { targetZoneId: there?.zoneId, seatCapacity: 4 };
  await call('POST', `/driver/units/${UNIT}/kelto-journey`, journey);
  const place = { lat: 0, lng: 0, ...line[STOP], label: 'Plaza Piar' };
  const wishes = sampleRide({ origin: place, meetingPoint: place });
  const ride = createRide(service.world, 'cuenta-pasajera', wishes);
  await call('POST', `/driver/units/${UNIT}/kelto-candidates/${ride.id}/accept`);

  Object.assign(memory.place, { latitude: line[0]?.lat, longitude: line[0]?.lng, speed: 0 });
  const { views, navigator, expo, sees } = start(OPERATION);
  views.open();
  navigator.find(() => line.slice(0, STOP + 1));
  await sees('Recoge a Pasajera Kelto');
  expo.moveTo({ speed: 0 });
  await until('the first turn', () => {
    navigator.instruct('Gira a la derecha por la avenida', 260);
    return views.texts().includes('Gira a la derecha por la avenida');
  });
  await sees('260 m');
});
