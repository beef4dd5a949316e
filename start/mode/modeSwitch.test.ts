import type { Fault } from '@/backend/http/faults';
import { cancelRide, createRide } from '@/backend/rides/rides';
import { sampleRide } from '@/backend/seeds/sampleRide';
import { pauseUnit, startUnit, stopUnit } from '@/backend/units/units';
import { api } from '@/core/api/client';
import { LOCATION_TASK } from '@/core/location/driverTracking';
import { PASSENGER_LOCATION_TASK } from '@/core/location/pickupTracking';
import { REFRESH_TOKEN_KEY, TOKEN_KEY } from '@/core/storage/keys';
import { setStoredItem } from '@/core/storage/secureItems';
import { backgroundLocation } from '@/device/background-location';
import { locationControls } from '@/device/location/index.simulated';
import type { SessionUser } from '@/domain/session';
import { DEMO_PASSWORD } from '@/testing/localService';
import { serviceInTests } from '@/testing/serviceInTests';

import { assertDriverCanSwitch, assertPassengerCanSwitch } from './modeSwitch';

const UNIT = 'Tu unidad sigue activa o pausada.';
const DRIVER_GPS = 'El GPS operativo del conductor sigue activo.';
const RIDE = 'Tienes un viaje en curso.';
const PICKUP_GPS = 'La ubicación de recogida sigue activa.';

const service = serviceInTests();
let both: SessionUser;

beforeEach(async () => {
  const credentials = { emailOrPhone: 'mixta@example.com', password: DEMO_PASSWORD };
  const answer = await api<{ token: string; refreshToken: string; user: SessionUser }>(
    '/auth/login',
    { method: 'POST', body: JSON.stringify(credentials) },
  );
  await setStoredItem(TOKEN_KEY, answer.token);
  await setStoredItem(REFRESH_TOKEN_KEY, answer.refreshToken);
  both = answer.user;
});

async function runTask(taskName: string) {
  locationControls.setPermission('granted', 'granted');
  const notice = { title: 'Kelto', body: '', color: '#B6F000' };
  await backgroundLocation.start(taskName, { intervalMs: 8000, distanceMeters: 15, notice });
}

test('a driver can’t switch mode from the start of the workday to its end', async () => {
  const { world } = service;
  const unit = world.units.get('unidad-mixta')!;
  await assertDriverCanSwitch(both);

  startUnit(world, unit, unit.routeId!, { lat: 9.74, lng: -63.18 });
  await expect(assertDriverCanSwitch(both)).rejects.toThrow(UNIT);
  pauseUnit(world, unit);
  await expect(assertDriverCanSwitch(both)).rejects.toThrow(UNIT);
  stopUnit(world, unit);
  await assertDriverCanSwitch(both);
});

test.each([
  ['{"units":[{"status":"OFFLINE"},{"status":"paused"}]}', true],
  ['{"units":[{"status":"OFFLINE","activeSession":{"status":"ONGOING"}}]}', true],
  ['{"units":[{"activeSession":null},null]}', false],
  ['{"units":"none"}', false],
])('with the answer %s, the driver is kept from switching: %s', async (body, isHeld) => {
  service.faults.next('/driver/me', { body });
  const test = expect(assertDriverCanSwitch(both));
  await (isHeld ? test.rejects.toThrow(UNIT) : test.resolves.toBeUndefined());
});

test('a passenger can’t switch mode until the ride is over', async () => {
  const ride = createRide(service.world, both.id, sampleRide());
  await expect(assertPassengerCanSwitch(both)).rejects.toThrow(RIDE);
  cancelRide(service.world, ride, 'Cambio de planes');
  await assertPassengerCanSwitch(both);
});

const REFUSED = { status: 401 };
test.each<[string, Fault, Fault | null, string | null]>([
  ['a ride that ends', { body: '{"status":"COMPLETED","ridePhase":"in_progress"}' }, null, RIDE],
  ['no ride', { status: 404 }, null, null],
  ['a session that is over', REFUSED, REFUSED, null],
  ['a session that had to be renewed', REFUSED, null, 'Tu sesión se actualizó.'],
  ['an error', { status: 500, message: 'Hoy no.' }, null, 'Hoy no.'],
])(
  'a passenger wants to switch mode, and the service reports %s',
  async (_name, fault, renewal, problem) => {
    service.faults.next('/client/ride-requests/active', fault);
    if (renewal) service.faults.next('/auth/refresh', renewal);
    const test = expect(assertPassengerCanSwitch(both));
    await (problem ? test.rejects.toThrow(problem) : test.resolves.toBeUndefined());
  },
);

test('a running location task blocks the switch, even for an account without that mode', async () => {
  const waiting = { id: '1', role: 'DRIVER', status: 'PENDING' } as const;
  const passenger = { id: '2', role: 'CLIENT', status: 'ACTIVE' } as const;
  const asked = () =>
    service.faults.calls('/driver/me') + service.faults.calls('/client/ride-requests/active');
  const before = asked();
  await runTask(LOCATION_TASK);
  await expect(assertDriverCanSwitch(passenger)).rejects.toThrow(DRIVER_GPS);
  await runTask(PASSENGER_LOCATION_TASK);
  await expect(assertPassengerCanSwitch(waiting)).rejects.toThrow(PICKUP_GPS);
  expect(asked()).toBe(before);
});
