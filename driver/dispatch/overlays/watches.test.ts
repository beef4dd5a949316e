import { createRide } from '@/backend/rides/rides';
import { sampleRide } from '@/backend/seeds/sampleRide';
import { directionsOf } from '@/backend/town/trayectos';
import { api } from '@/core/api/client';
import { persistSession } from '@/core/session/storedSession';
import { notificationsControls } from '@/device/notifications/index.simulated';
import { DEMO_PASSWORD } from '@/testing/localService';
import { serviceInTests } from '@/testing/serviceInTests';

import { acceptKeltoJourneyCandidate } from '../journeyInterface';
import { createNewPassengersWatch } from './newPassengers';
import { createRepositionOffer } from './repositionOffer';

const UNIT = 'unidad-mixta';
const ROUTE = 'trayecto-t-01';
const [there] = directionsOf(ROUTE);
const line = there?.line ?? [];

const service = serviceInTests({ accessTokenSeconds: 86_400 });
const post = (path: string, body: object) =>
  api<Parameters<typeof persistSession>[0]>(path, { method: 'POST', body: JSON.stringify(body) });

beforeEach(async () => {
  notificationsControls.setPermission('granted');
  const account = { emailOrPhone: 'mixta@example.com', password: DEMO_PASSWORD, role: 'DRIVER' };
  await persistSession(await post('/auth/login', account));
  await post(`/driver/units/${UNIT}/start`, { routeId: ROUTE, ...line[0] });
  const journey = { targetZoneId: there?.zoneId, seatCapacity: 4 };
  await post(`/driver/units/${UNIT}/kelto-journey`, journey);
});

const alerts = () => notificationsControls.shown().map(({ title, body }) => [title, body]);

test('hidden guidance comes back with the next poll, not with the news, and is announced once', async () => {
  for (const who of ['pasajera', 'sinfoto', 'sinunidad', 'postulante']) {
    createRide(service.world, `cuenta-${who}`, sampleRide({ direction: 'VUELTA', partySize: 4 }));
  }
  await service.clock.advance(95_000);
  const offer = createRepositionOffer();
  const shown = () => offer.store.getState().guidance?.status ?? null;
  await offer.poll();
  expect(shown()).toBe('OFFERED');
  offer.hide();
  await offer.reload();
  expect(shown()).toBeNull();
  await offer.poll();
  expect(shown()).toBe('OFFERED');
  expect(alerts()).toHaveLength(1);

  expect(await offer.accept()).toBe(UNIT);
  await offer.poll();
  expect(shown()).toBeNull();
});

test('who joins the journey is announced once; who was there before, never', async () => {
  const join = (who: string, index: number) => {
    const meetingPoint = { ...(line[index] ?? { lat: 0, lng: 0 }), label: `Parada ${index}` };
    const wishes = sampleRide({ origin: meetingPoint, meetingPoint });
    const { id } = createRide(service.world, `cuenta-${who}`, wishes);
    return acceptKeltoJourneyCandidate(UNIT, id);
  };
  const watch = createNewPassengersWatch();
  const card = () => watch.store.getState().card;
  await join('pasajera', 20);
  await watch.check();
  expect(card()).toBeNull();

  await join('sinfoto', 30);
  await watch.check();
  expect(card()).toMatchObject({ count: 1, body: 'Conductor sin foto · Parada 30' });
  watch.close();
  await watch.check();
  expect(card()).toBeNull();
  expect(alerts()).toEqual([
    ['Pasajero añadido automáticamente', 'Conductor sin foto · Parada 30'],
  ]);

  await join('sinunidad', 40);
  await join('postulante', 50);
  await watch.check();
  expect(card()).toMatchObject({ count: 2, title: '2 pasajeros añadidos' });
});
