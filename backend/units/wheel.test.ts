import type { KeltoJourney } from '@/domain/journeys';

import { createRide } from '../rides/rides';
import { sampleRide } from '../seeds/sampleRide';
import { startService } from '../service';
import type { Service } from '../service';
import { signIn } from '../testing/people';
import type { Person } from '../testing/people';
import { DIRECTIONS } from '../town/trayectos';
import { lastSeen } from './lastSeen';

const UNIT = '/driver/units/unidad-mixta';
const [there] = DIRECTIONS;
const line = there?.line ?? [];

let service: Service;
/** The phone on which the workday begins. */
let driver: Person;
/** Another phone of the same driver. */
let other: Person;
beforeAll(async () => {
  service = await startService({ port: 0, accessTokenSeconds: 86_400 });
});
beforeEach(async () => {
  service.reset();
  driver = await signIn(service, 'mixta');
  await startDay(0);
  await driver.call('POST', `${UNIT}/kelto-journey`, { targetZoneId: there?.zoneId });
  other = await signIn(service, 'mixta');
});
afterAll(() => service.stop());

const startDay = (index: number) =>
  driver.call('POST', `${UNIT}/start`, { routeId: there?.trayecto.id, ...line[index] });
const openOperation = ({ call }: Person) => call('GET', `${UNIT}/kelto-journey/candidates`);
const isAt = (index: number) =>
  expect(service.world.fixes.get('unidad-mixta')).toMatchObject({ lat: line[index]?.lat });

/** The phone reports a place, both live and from its offline queue. */
async function tell({ call }: Person, index: number, accuracy = 9) {
  await service.clock.advance(2000);
  const place = { ...line[index], accuracy };
  const { status } = await call('POST', '/driver/location', { unitId: 'unidad-mixta', ...place });
  expect(status).toBe(200);
  const item = { id: 'l', kind: 'LOCATION', unitId: 'unidad-mixta', payload: place };
  await call('POST', '/driver/offline-sync', { items: [item] });
}

test('the driver’s phone at home doesn’t move the vehicle until the operation screen is opened there', async () => {
  await openOperation(other);
  await tell(driver, 20);
  // The vehicle is in a tunnel, and the operation screen still open at home.
  for (let time = 0; time < 20; time += 1) {
    await tell(other, 60);
    await openOperation(other);
  }
  isAt(20);
  await service.clock.advance(61_000);
  const unit = service.world.units.get('unidad-mixta')!;
  expect(lastSeen(service.world, unit)?.signal).toBe('STALE');

  await openOperation(other);
  await tell(other, 60);
  isAt(60);
  await tell(driver, 22);
  await openOperation(driver);
  await tell(driver, 22);
  isAt(60);
  await driver.call('PATCH', `${UNIT}/kelto-journey/capacity`, { manualFull: true });
  await tell(driver, 24);
  isAt(24);
});

test('after a look at the operation screen at home, the phone in the vehicle counts again as it drives on', async () => {
  await tell(driver, 30);
  const look = async () => {
    await service.clock.advance(61_000); // The driver rests.
    await openOperation(other);
    await tell(other, 60);
    isAt(60);
  };
  await look();
  await tell(driver, 30);
  isAt(60);
  await tell(driver, 37);
  isAt(37);
  // The journey hasn't turned, either.
  const { data } = await driver.call('GET', `${UNIT}/kelto-journey`);
  expect(data as KeltoJourney).toMatchObject({ targetZoneId: there?.zoneId });

  // The other phone goes on counting as the one in the vehicle if it drives on itself, or if the
  // driver acts on it.
  await look();
  await tell(other, 67);
  for (const index of [37, 44]) await tell(driver, index);
  isAt(67);
  await driver.call('POST', `${UNIT}/pause`);
  await look();
  await other.call('POST', `${UNIT}/resume`);
  for (const index of [44, 51]) await tell(driver, index);
  isAt(60);
});

test('a phone that is carried about near the vehicle, or is in it for a moment, doesn’t take over', async () => {
  await tell(driver, 20);
  await openOperation(other);
  await tell(other, 40);
  await tell(driver, 30);
  await openOperation(other);
  await tell(other, 47);
  isAt(30);
  await tell(driver, 36);
  await tell(other, 45);
  await service.clock.advance(40_000); // The driver rests.
  for (const index of [37, 45]) await tell(other, index);
  isAt(36);
});

test('a workday begun in a browser at home follows the phone that accepts a request far from there', async () => {
  for (const index of [30, 36]) {
    await openOperation(driver);
    await openOperation(other);
    await tell(other, index);
  }
  const meetingPoint = { ...line[60]!, label: 'Parada' };
  const wishes = sampleRide({ origin: meetingPoint, meetingPoint });
  const { id } = createRide(service.world, 'cuenta-pasajera', wishes);
  await other.call('POST', `${UNIT}/kelto-candidates/${id}/accept`);
  await tell(other, 38);
  isAt(38);
});

test('a driver who signs in again, or drives on with another phone, need not open the operation screen', async () => {
  await tell(driver, 24);
  // The session ends, and the driver signs in again without opening the operation screen.
  await driver.call('POST', '/auth/logout', { refreshToken: driver.refreshToken });
  driver = await signIn(service, 'mixta');
  await tell(other, 60);
  isAt(24);
  await tell(driver, 26);
  await tell(other, 60);
  isAt(26);

  // That phone breaks. The other one is carried about at home, so it doesn't take over.
  await service.clock.advance(40_000);
  for (const index of [60, 70]) await tell(other, index);
  await tell(await signIn(service, 'mixta'), 60);
  isAt(26);
  await driver.call('GET', '/driver/me');
  await tell(other, 28);
  await service.clock.advance(40_000);
  for (const index of [28, 38]) await tell(other, index);
  isAt(38);

  // The workday began on a phone that stays behind, with its home screen open.
  await driver.call('POST', `${UNIT}/pause`);
  await tell(driver, 40);
  for (const index of [40, 50]) {
    await openOperation(other);
    await driver.call('GET', '/driver/me');
    await tell(other, index);
  }
  isAt(50);

  // The workday began in a browser, which shows the operation screen at home all day. A phone that
  // has just woken up has only a vague position.
  await driver.call('POST', `${UNIT}/pause`);
  await tell(driver, 50);
  for (const [index, accuracy] of [[0, 2000], [50], [55], [60]] as const) {
    await openOperation(driver);
    await openOperation(other);
    await tell(other, index, accuracy);
  }
  isAt(60);

  // The next workday begins there, too, but the other phone has stayed at home.
  await driver.call('POST', `${UNIT}/pause`);
  await tell(other, 60);
  await driver.call('POST', `${UNIT}/stop`);
  await startDay(60);
  await service.clock.advance(40_000);
  await tell(other, 0);
  isAt(60);
});

test('a browser in the vehicle is only heard from by its positions, and not on the home', async () => {
  const unit = service.world.units.get('unidad-mixta')!;
  const post = ({ call }: Person) => call('POST', `${UNIT}/location`, { ...line[20], accuracy: 9 });
  const signalAfter = async (seconds: number, { call }: Person) => {
    await service.clock.advance(seconds * 1000);
    await call('GET', '/driver/me');
    return lastSeen(service.world, unit)?.signal;
  };
  await post(driver);
  expect(await signalAfter(80, driver)).toBe('LIVE');
  expect(await signalAfter(20, driver)).toBe('STALE');

  // Its page sends nothing during a break, and needs a moment after it.
  await driver.call('POST', `${UNIT}/pause`);
  expect(await signalAfter(1200, driver)).toBe('LIVE');
  await driver.call('POST', `${UNIT}/resume`);
  expect(await signalAfter(10, driver)).toBe('LIVE');

  // The driver goes on with a phone.
  await other.call('PATCH', `${UNIT}/kelto-journey/capacity`, { manualFull: false });
  await post(driver);
  expect(await signalAfter(1200, other)).toBe('LIVE');
});

test('a break that a phone had kept only counts if the driver hasn’t gone on with another phone', async () => {
  const unit = service.world.units.get('unidad-mixta')!;
  /** The phone is offline when the driver takes a break on it, and sends that an hour later. */
  const pauseLate = async (meanwhile: () => Promise<unknown>) => {
    await service.clock.advance(60_000);
    const item = { id: 'p', kind: 'PAUSE', unitId: unit.id, createdAt: service.clock.iso() };
    await service.clock.advance(60_000);
    await meanwhile();
    await service.clock.advance(3_600_000);
    await driver.call('POST', '/driver/offline-sync', { items: [item] });
    return unit.workday?.paused;
  };
  expect(await pauseLate(() => openOperation(other))).toBe(true);
  await driver.call('POST', `${UNIT}/resume`);
  const goOn = () => other.call('PATCH', `${UNIT}/kelto-journey/capacity`, { manualFull: false });
  expect(await pauseLate(goOn)).toBe(false);
});
