import type { Account } from '../accounts/account';
import type { Ride } from '../rides/ride';
import { createRide, matchRide } from '../rides/rides';
import { sampleRide } from '../seeds/sampleRide';
import { startService } from '../service';
import type { Service } from '../service';
import { signIn } from '../testing/people';

let service: Service;
beforeAll(async () => {
  service = await startService({ port: 0 });
});
afterAll(() => service.stop());

test('a driver needs all five requirements for the next level, and can lose it again', async () => {
  const { world } = service;
  const driver = await signIn(service, 'conductor');
  const read = async () => (await driver.call('GET', '/driver/reputation')).data;
  const unit = world.units.get('unidad-conductor-1');
  const first = createRide(world, 'cuenta-pasajera', sampleRide());
  if (unit) matchRide(world, first, unit);
  const add = (count: number, changes: Partial<Ride>) => {
    for (let index = 0; index < count; index += 1) {
      const id = `viaje-${world.rides.size}`;
      world.rides.add({ ...first, status: 'COMPLETED', boardedAt: 1, endedAt: 2, ...changes, id });
    }
  };
  add(49, { driverRating: 5 });
  add(451, {});
  expect(await read()).toMatchObject({
    levelKey: 'INICIO',
    pickupConfirmed: 0,
    nextTier: { key: 'AVANCE', tripsRemaining: 0, ratingsRemaining: 1, daysRemaining: 0 },
  });
  add(1, { driverRating: 5 });
  add(120, { status: 'NO_SHOW', missedBy: 'PASSENGER' });
  expect((await read()).levelKey).toBe('AVANCE');
  add(120, { status: 'CANCELLED', missedBy: 'DRIVER' });
  expect(await read()).toMatchObject({ levelKey: 'INICIO', nextTier: { reliabilityRemaining: 1 } });

  // A later rating replaces the first, and a ride that was removed no longer counts.
  const rated = world.rides
    .all()
    .filter(({ unitId, driverRating }) => unitId === unit?.id && driverRating);
  for (const ride of rated) world.rides.update(ride, { driverRating: 4 });
  world.rides.remove(rated[0]?.id ?? '');
  expect(await read()).toMatchObject({ ratingCount: rated.length - 1, ratingAverage: 4 });
});

test('a driver whose account seems to be from the future is at the first level', async () => {
  const { clock } = service;
  const driver = await signIn(service, 'conductor');
  const account = service.world.accounts.get('cuenta-conductor') as Account;
  service.world.accounts.update(account, { createdAt: clock.now() + 60_000 });
  expect((await driver.call('GET', '/driver/reputation')).data.levelKey).toBe('INICIO');
});
