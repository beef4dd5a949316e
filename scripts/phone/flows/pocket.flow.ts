import { createRide } from '@/backend/rides/rides';
import { sampleRide } from '@/backend/seeds/sampleRide';
import { ONBOARDING_COMPLETE_KEY, PREFERRED_MODE_KEY, USER_KEY } from '@/core/storage/keys';
import { alongRoute, ROUTE, workingUnit, ZONE_ID } from '@/testing/workingUnit';

import { flow, type Stage, until } from '../flow';

/** Passengers press a button, and put the phone into their pocket at once. */

const PASSENGER = 'cuenta-pasajera';

async function open(stage: Stage, launchUrl: string) {
  const { call } = await stage.signIn('pasajera');
  stage.memory.secure.set(USER_KEY, JSON.stringify((await call('GET', '/auth/me')).data));
  stage.memory.secure.set(PREFERRED_MODE_KEY, 'passenger');
  stage.memory.secure.set(ONBOARDING_COMPLETE_KEY, '1');
  const phone = stage.start({ launchUrl });
  phone.views.open();
  return phone;
}

flow('a ride is requested although the last position is old', async (stage) => {
  const { service, memory, time } = stage;
  workingUnit(service);
  const { lat, lng } = alongRoute(1500);
  Object.assign(memory.place, { latitude: lat, longitude: lng });
  const search = `routeId=${ROUTE.id}&targetZoneId=${ZONE_ID}&payment=USD_CASH`;
  const { tap, sees, views, reactNative } = await open(
    stage,
    `kelto://passenger/automatic-request?${search}`,
  );
  await tap('Buscar Kelto');
  await sees('Confirmar viaje');
  await until('the button', () => !views.isOff('Confirmar viaje'));
  time.advance(100_000);
  views.press('Confirmar viaje');
  reactNative.leave();
  await until('the ride', () =>
    service.world.rides
      .all()
      .some(({ passengerId, status }) => passengerId === PASSENGER && status === 'SEARCHING'),
  );
});

flow('a cancellation is sent again after its connection has died', async (stage) => {
  const { service, time } = stage;
  const ride = createRide(service.world, PASSENGER, sampleRide());
  const { tap, views, reactNative } = await open(stage, 'kelto://passenger/shared');
  await tap('Cancelar solicitud');
  await until('the button', () => views.texts().includes('Sí, cancelar'));
  await until('the button', () => !views.isOff('Sí, cancelar'));
  const path = `/client/ride-requests/${ride.id}`;
  service.faults.next(path, { status: 503, delayMs: 3_600_000 });
  views.press('Sí, cancelar');
  reactNative.leave();
  await until('the first try', () => service.faults.calls(path) > 0);
  time.advance(12_000);
  await until('the cancellation', () => ride.status === 'CANCELLED');
});
