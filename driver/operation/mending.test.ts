import { waitFor } from '@testing-library/react-native';

import { journeyOf } from '@/backend/journeys/journeys';
import { boardPassenger, cancelRide } from '@/backend/rides/rides';
import { directionsOf } from '@/backend/town/trayectos';
import { stopUnit } from '@/backend/units/units';
import { startBackgroundTracking, trackedUnit } from '@/core/location/driverTracking';
import { pause } from '@/core/tools/pause';
import { locationControls } from '@/device/location/index.simulated';
import { mendMissingJourney } from '@/driver/journey/missingJourney';
import { getStoredWorkZone, loadWorkZones, storeWorkZone } from '@/driver/journey/workZones';
import { askAt, goToWork, post, UNIT_ID, UNIT_PATH } from '@/testing/driverAtWork';
import { dayWithPassenger, handOn, openOperation, standAt, startDay } from '@/testing/driverDay';
import { serviceInTests } from '@/testing/serviceInTests';

import { selectedCandidate } from './figures';
import { canAct, canSettle } from './gate';

const service = serviceInTests();
const unitNow = () => {
  const unit = service.world.units.get(UNIT_ID);
  if (!unit) throw new Error('The unit has gone');
  return unit;
};
const journeyNow = () => journeyOf(service.world, unitNow());
const calls = (path: string) => service.faults.calls(`${UNIT_PATH}/${path}`);

async function workingDay() {
  await startDay();
  await service.clock.advance(2000);
  const operation = openOperation();
  const hand = handOn(operation);
  await hand.until(() => hand.see().journey && hand.see().autopilotIsKnown);
  return { ...operation, hand };
}

test('a day that has ended elsewhere shows its summary, not a road to drive on', async () => {
  const { hand, actions } = await workingDay();
  await post(`${UNIT_PATH}/stop`);
  await actions.refresh();
  await hand.until(() => hand.see().summary);
  expect(hand.see()).toMatchObject({ journey: null, summary: { passengersExited: 0 } });
  // Another device begins the next day, which ends here.
  await goToWork();
  await actions.refresh();
  expect(hand.see().summary).toBeNull();
  await hand.agree(actions.confirmStop());
  expect(hand.see().summary).not.toBeNull();
  actions.closeSummary();
  await actions.refresh();
  expect(hand.see().summary).toBeNull();
});

test('an old notice of one unit leaves the other one on the map, with its direction', async () => {
  await startDay();
  await post(`${UNIT_PATH}/stop`);
  await startBackgroundTracking('unidad-otra');
  const [zone] = await loadWorkZones(undefined, true);
  if (zone) await storeWorkZone(zone);
  const { see, until } = handOn(openOperation());
  await until(() => see().summary);
  await pause(50);
  expect(await trackedUnit()).toBe('unidad-otra');
  expect((await getStoredWorkZone())?.id).toBe(zone?.id);
});

describe('with time that passes', () => {
  beforeEach(() =>
    jest.useFakeTimers({ advanceTimers: true, doNotFake: ['nextTick', 'setImmediate'] }),
  );
  afterEach(() => jest.useRealTimers());

  test('a unit whose journey another device has begun meanwhile stays at work', async () => {
    await startDay();
    const isLookedAt = jest.fn();
    const end = mendMissingJourney({ id: UNIT_ID, capacity: 4, route: null }, isLookedAt);
    await jest.advanceTimersByTimeAsync(11_000);
    await waitFor(() => expect(isLookedAt).toHaveBeenCalled());
    end();
    expect(unitNow().workday).not.toBeNull();
  });

  test.each([
    ['goes on the chosen way', true],
    ['goes off line when nobody knows its way', false],
  ])('a unit whose start was cut off half-way %s', async (_name, hasChosen) => {
    const { hand, actions } = await workingDay();
    const chosen = (await loadWorkZones(undefined, true)).find(
      ({ id }) => id === journeyNow()?.zoneId,
    );
    await post(`${UNIT_PATH}/kelto-journey/stop`);
    if (hasChosen && chosen) await storeWorkZone(chosen);
    await actions.refresh();
    expect(hand.see().journey).toBeNull();
    await jest.advanceTimersByTimeAsync(11_000);
    if (hasChosen) await hand.until(() => hand.see().journey?.workZone?.id === chosen?.id);
    else await hand.until(() => hand.see().summary);
    expect(unitNow().workday !== null).toBe(hasChosen);
  });

  test('a road left open, which never learned how its day ended, leaves the next one alone', async () => {
    const { hand, actions } = await workingDay();
    service.faults.always(`${UNIT_PATH}/stop`, { status: 503 });
    stopUnit(service.world, unitNow());
    await actions.refresh();
    await hand.until(() => calls('stop') > 0);
    // Its line is back once the day has begun on another phone, but it hasn't seen that yet.
    await goToWork();
    service.faults.clear();
    service.faults.always(`${UNIT_PATH}/kelto-journey`, { status: 503 });
    await jest.advanceTimersByTimeAsync(25_000);
    expect(hand.see()).toMatchObject({ summary: null, operation: { unit: { status: 'OFFLINE' } } });
    expect(unitNow().workday).not.toBeNull();
  });

  test('a pause on a line that hangs is kept for later', async () => {
    const { hand, actions } = await workingDay();
    service.faults.next(`${UNIT_PATH}/pause`, { delayMs: 3_600_000 });
    const pausing = actions.pauseOrResume();
    await hand.until(() => calls('pause') === 1);
    await jest.advanceTimersByTimeAsync(21_000);
    await pausing;
    expect(hand.see()).toMatchObject({ operation: { unit: { status: 'PAUSED' } } });
    await hand.until(() => unitNow().workday?.paused);
  });

  test('a failure is told before the screen looks again, and holds nobody up', async () => {
    const { hand, actions, store } = await dayWithPassenger(service);
    service.faults.always(new RegExp(`${UNIT_PATH}/operation`), { delayMs: 3_600_000 });
    service.faults.next(/\/arrive$/, { status: 409, message: 'Aún no.' });
    await hand.agree(actions.arriveNextStop());
    actions.complainOfWay('Google no encontró una ruta válida (NO_ROUTE_FOUND).');
    expect(store.getState()).toMatchObject({ toast: { text: 'Aún no.' }, busy: false });
    // The next action begins with a clean line.
    const pausing = actions.pauseOrResume();
    expect(store.getState().toast).toBeNull();
    await jest.advanceTimersByTimeAsync(5000);
    await pausing;
    expect(hand.see().busy).toBe(false);
    service.faults.clear();
  });

  test('also in a break, and at a place that the phone hardly knows, cash can be taken', async () => {
    const { ride, hand, actions } = await dayWithPassenger(service);
    boardPassenger(service.world, ride);
    await actions.refresh();
    await actions.pauseOrResume();
    await locationControls.moveTo({ latitude: 9.75, longitude: -63.18, accuracy: 900 });
    await jest.advanceTimersByTimeAsync(60_000);
    expect(hand.see().operation?.unit.status).toBe('PAUSED');
    await hand.until(() => canSettle(hand.see()));
  });

  test('in a break with nobody aboard the driver can still register what was paid late', async () => {
    const { hand, actions } = await workingDay();
    await actions.pauseOrResume();
    await hand.until(() => hand.see().operation?.unit.status === 'PAUSED');
    await jest.advanceTimersByTimeAsync(60_000);
    expect(canSettle(hand.see())).toBe(false);
    actions.open('tools');
    await hand.until(() => canSettle(hand.see()));
  });

  test('why one request can’t be taken makes way for the next', async () => {
    const { hand, actions } = await workingDay();
    const rides = [askAt(service, 'pasajera', 12), askAt(service, 'sinfoto', 20)];
    await actions.refresh();
    const gone = selectedCandidate(hand.see());
    const ride = rides.find(({ id }) => id === gone?.requestId);
    if (!gone || !ride) throw new Error('Nobody is offered');
    cancelRide(service.world, ride, 'Prueba.');
    await actions.acceptCandidate(gone);
    await hand.until(() => selectedCandidate(hand.see())?.requestId !== gone.requestId);
    expect(hand.see().toast?.text).toBe('La solicitud ya no está disponible.');
    await jest.advanceTimersByTimeAsync(4000);
    expect(selectedCandidate(hand.see())).not.toBeNull();
    expect(hand.see().toast).toBeNull();
  });

  test('a phone that has parked says so within seconds', async () => {
    const { hand, store } = await workingDay();
    await standAt(13, 9);
    await hand.until(() => hand.see().fix?.speed === 9);
    await standAt(13, 0);
    expect(canAct(hand.see())).toBe(false);
    await jest.advanceTimersByTimeAsync(4000);
    await hand.until(() => canAct(hand.see()));

    // Its last word on the move was dated by a clock that was put forward, and has been put right since.
    const capturedAt = new Date(Date.now() + 300_000).toISOString();
    store.setState(({ fix }) => ({ fix: fix && { ...fix, speed: 9, capturedAt } }));
    await jest.advanceTimersByTimeAsync(4000);
    await hand.until(() => canAct(hand.see()));
  });

  test('directions that a bad line has lost come by themselves', async () => {
    const { hand, actions } = await workingDay();
    service.faults.next('/driver/work-zones', { status: 503, message: 'Ahora no.' });
    actions.open('direction');
    await hand.until(() => hand.see().toast?.text === 'Ahora no.');
    expect(hand.see().directionsAreLoading).toBe(true);
    await jest.advanceTimersByTimeAsync(5000);
    await hand.until(() => !hand.see().directionsAreLoading);
    expect(hand.see().directionChoices).toHaveLength(1);
  });
});

test('a new direction, or a full unit, whose answer was lost is told as done', async () => {
  const { hand, actions } = await workingDay();
  const back = directionsOf('trayecto-t-01')[1]?.zoneId;
  const zone = (await loadWorkZones(undefined, true)).find(({ id }) => id === back);
  if (!zone) throw new Error('There is no way back');
  service.faults.next(`${UNIT_PATH}/kelto-journey/direction`, { lostAnswer: true });
  await actions.changeDirection(zone);
  expect(hand.see().toast?.text).toBe(`Dirección actualizada: hacia ${zone.name}`);
  expect(journeyNow()?.zoneId).toBe(back);

  service.faults.next(`${UNIT_PATH}/kelto-journey/capacity`, { lostAnswer: true });
  await hand.agree(actions.toggleManualFull());
  expect(hand.see()).toMatchObject({
    toast: { text: 'Unidad llena. Nuevas solicitudes pausadas.' },
    journey: { manualFull: true, availableSeats: 0 },
  });
});

test('who did not come has missed the ride; whom the driver left has not', async () => {
  const { ride, hand, actions } = await dayWithPassenger(service);
  await hand.agree(actions.arriveNextStop());
  await service.clock.advance(121_000);
  await actions.refresh();
  await hand.agree(actions.markNoShow());
  expect(ride.missedBy).toBe('PASSENGER');
});
