import { createRide } from '@/backend/rides/rides';
import { sampleRide } from '@/backend/seeds/sampleRide';
import { directionsOf } from '@/backend/town/trayectos';
import { PREFERRED_MODE_KEY, USER_KEY } from '@/core/storage/keys';

import { flow, until } from '../flow';
import { SOCKET_OPEN } from '../network';

const UNIT = '/driver/units/unidad-mixta';
const ROUTE = 'trayecto-t-01';

flow('a driver hears of passengers at once, even after the connection was cut', async (stage) => {
  const { call } = await stage.signIn('mixta');
  const [there] = directionsOf(ROUTE);
  const line = there?.line ?? [];
  await call('POST', `${UNIT}/start`, { routeId: ROUTE, ...line[0] });
  await call('POST', `${UNIT}/kelto-journey`, { targetZoneId: there?.zoneId, seatCapacity: 4 });
  const ask = (who: string, index: number) => {
    const meetingPoint = { ...(line[index] ?? { lat: 0, lng: 0 }), label: `Parada ${index}` };
    createRide(
      stage.service.world,
      `cuenta-${who}`,
      sampleRide({ origin: meetingPoint, meetingPoint }),
    );
  };

  stage.memory.secure.set(USER_KEY, JSON.stringify((await call('GET', '/auth/me')).data));
  stage.memory.secure.set(PREFERRED_MODE_KEY, 'driver');
  const { views, network, reactNative, expo, sees } = stage.start({ launchUrl: 'kelto://home' });
  views.open();
  const connections = () => network.requests.filter(({ status }) => status === SOCKET_OPEN).length;
  await until('the channel', () => connections() === 1);
  // With an open channel, the app polls only every 20 s: the news must come through the channel.
  ask('pasajera', 20);
  ask('sinfoto', 30);
  await sees('2 pasajeros para tu recorrido');

  network.setConnected(false);
  ask('sinunidad', 40);
  network.setConnected(true);
  await sees('3 pasajeros para tu recorrido');
  await until('the channel again', () => connections() === 2);
  ask('postulante', 50);
  await sees('4 pasajeros para tu recorrido');

  // The driver locks the phone and waits at the terminal, where it sends no positions.
  reactNative.leave();
  const { clock, world } = stage.service;
  await clock.advance(16 * 60_000);
  const heardAt = () => world.presence.heardAt('cuenta-mixta') ?? 0;
  await until('a renewed session', () => clock.now() - heardAt() < 1000);

  // They move up to the next free place, where the phone reports its position only once.
  const [, place = { lat: 0, lng: 0 }] = line;
  expo.moveTo({ latitude: place.lat, longitude: place.lng });
  await until('the new place', () => world.fixes.get('unidad-mixta')?.lat === place.lat);

  // The connection is lost, but the phone stays on the same network.
  stage.time.advance(10_000);
  network.drop();
  await until('the channel once more', () => connections() === 3);

  // The connection dies without a word, while the phone sleeps.
  network.hush();
  stage.time.sleep(120_000);
  expo.stay();
  await until('a living channel', () => connections() === 4);

  // A service that restarts can't be reached at once, and the phone stands still for minutes.
  await stage.restart();
  await until('the channel of the new service', () => {
    stage.time.advance(60_000);
    expo.stay();
    return connections() > 4;
  });
});
