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
import { canAct, canSettle, minutesToNextStop } from './gate';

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

test('a workday that ended on another device shows its summary', async () => {
  const { hand, actions } = await workingDay();
  await post(`${UNIT_PATH}/stop`);
  await actions.refresh();
  await hand.until(() => hand.see().summary);
  expect(hand.see()).toMatchObject({ journey: null, summary: { passengersExited: 0 } });
  // Another device starts the next workday, which ends on this one.
  await goToWork();
  await actions.refresh();
  expect(hand.see().summary).toBeNull();
  await hand.agree(actions.confirmStop());
  expect(hand.see().summary).not.toBeNull();
  actions.closeSummary();
  await actions.refresh();
  expect(hand.see().summary).toBeNull();
});

test('an old notification for one unit doesn’t stop the tracking of another, or forget its direction', async () => {
  await startDay();
  await post(`${UNIT_PATH}/stop`);
  // The service doesn't know the other unit, so its first position would end the tracking.
  service.faults.always('/driver/location', { status: 503 });
  await startBackgroundTracking('unidad-otra');
  const [zone] = await loadWorkZones(undefined, true);
  if (zone) await storeWorkZone(zone);
  const { see, until } = handOn(openOperation());
  await until(() => see().summary);
  await pause(50);
  expect(await trackedUnit()).toBe('unidad-otra');
  expect((await getStoredWorkZone())?.id).toBe(zone?.id);
});

describe('over time', () => {
  beforeEach(() =>
    jest.useFakeTimers({ advanceTimers: true, doNotFake: ['nextTick', 'setImmediate'] }),
  );
  afterEach(() => jest.useRealTimers());

  test('a unit stays at work if another device has started its journey meanwhile', async () => {
    await startDay();
    const isLookedAt = jest.fn();
    const end = mendMissingJourney({ id: UNIT_ID, capacity: 4, route: null }, isLookedAt);
    await jest.advanceTimersByTimeAsync(11_000);
    await waitFor(() => expect(isLookedAt).toHaveBeenCalled());
    end();
    expect(unitNow().workday).not.toBeNull();
  });

  test.each([
    ['continues in the chosen direction', true],
    ['goes offline if no direction is known', false],
  ])('a unit whose start was interrupted %s', async (_name, hasChosen) => {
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

  test('a screen that never learned how its workday ended doesn’t end the next one', async () => {
    const { hand, actions } = await workingDay();
    service.faults.always(`${UNIT_PATH}/stop`, { status: 503 });
    stopUnit(service.world, unitNow());
    await actions.refresh();
    await hand.until(() => calls('stop') > 0);
    // The connection returns after another phone has started the next workday, but this screen
    // doesn't know about that yet.
    await goToWork();
    service.faults.clear();
    service.faults.always(`${UNIT_PATH}/kelto-journey`, { status: 503 });
    await jest.advanceTimersByTimeAsync(25_000);
    expect(hand.see()).toMatchObject({ summary: null, operation: { unit: { status: 'OFFLINE' } } });
    expect(unitNow().workday).not.toBeNull();
  });

  test('a break is saved for later if its call hangs', async () => {
    const { hand, actions } = await workingDay();
    service.faults.next(`${UNIT_PATH}/pause`, { delayMs: 3_600_000 });
    const pausing = actions.pauseOrResume();
    await hand.until(() => calls('pause') === 1);
    await jest.advanceTimersByTimeAsync(21_000);
    await pausing;
    expect(hand.see()).toMatchObject({ operation: { unit: { status: 'PAUSED' } } });
    await hand.until(() => unitNow().workday?.paused);
  });

  test('a failure is shown before the refresh, and a refresh that hangs doesn’t block the driver', async () => {
    const { hand, actions, store } = await dayWithPassenger(service);
    service.faults.always(new RegExp(`${UNIT_PATH}/operation`), { delayMs: 3_600_000 });
    service.faults.next(/\/arrive$/, { status: 409, message: 'Aún no.' });
    await hand.agree(actions.arriveNextStop());
    actions.complainOfWay('Google no encontró una ruta válida (NO_ROUTE_FOUND).');
    expect(store.getState()).toMatchObject({ toast: { text: 'Aún no.' }, busy: false });
    // The next action clears the message.
    const pausing = actions.pauseOrResume();
    expect(store.getState().toast).toBeNull();
    await jest.advanceTimersByTimeAsync(5000);
    await pausing;
    expect(hand.see().busy).toBe(false);
    service.faults.clear();
  });

  test('cash can be confirmed during a break, even with an inaccurate position', async () => {
    const { ride, hand, actions } = await dayWithPassenger(service);
    boardPassenger(service.world, ride);
    await actions.refresh();
    await actions.pauseOrResume();
    await locationControls.moveTo({ latitude: 9.75, longitude: -63.18, accuracy: 900 });
    await jest.advanceTimersByTimeAsync(60_000);
    expect(hand.see().operation?.unit.status).toBe('PAUSED');
    await hand.until(() => canSettle(hand.see()));
  });

  test('in a dead zone, the minutes to the next stop still decrease', async () => {
    const { hand, actions } = await workingDay();
    const ride = askAt(service, 'pasajera', 60);
    await post(`${UNIT_PATH}/kelto-candidates/${ride.id}/accept`);
    await actions.refresh();
    const told = hand.see().journey?.nextStop?.etaMinutes;
    expect(told).toBeGreaterThan(1);
    expect(minutesToNextStop(hand.see())).toBe(told);
    // The phone still reports that it is online.
    service.faults.always(/./, { status: 503 });
    await standAt(60, 9);
    await jest.advanceTimersByTimeAsync(61_000);
    expect(hand.see().online).toBe(true);
    expect(minutesToNextStop(hand.see())).toBe(1);
  });

  test('during a break with nobody aboard, the driver can still record late payments', async () => {
    const { hand, actions } = await workingDay();
    await actions.pauseOrResume();
    await hand.until(() => hand.see().operation?.unit.status === 'PAUSED');
    await jest.advanceTimersByTimeAsync(60_000);
    expect(canSettle(hand.see())).toBe(false);
    actions.open('tools');
    await hand.until(() => canSettle(hand.see()));
  });

  test('the reason why a request can’t be taken disappears once the next offer is shown', async () => {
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

  test('a parked vehicle counts as standing still within seconds', async () => {
    const { hand, store } = await workingDay();
    await standAt(13, 9);
    await hand.until(() => hand.see().fix?.speed === 9);
    await standAt(13, 0);
    expect(canAct(hand.see())).toBe(false);
    await jest.advanceTimersByTimeAsync(4000);
    await hand.until(() => canAct(hand.see()));

    // The last reading while driving has a future time, because the phone's clock was ahead and has
    // been corrected since.
    const capturedAt = new Date(Date.now() + 300_000).toISOString();
    store.setState(({ fix }) => ({ fix: fix && { ...fix, speed: 9, capturedAt } }));
    await jest.advanceTimersByTimeAsync(4000);
    await hand.until(() => canAct(hand.see()));
  });

  test('directions that failed to load are loaded again automatically', async () => {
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

test('changing direction or marking the unit as full counts as done even if the answer is lost', async () => {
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

test('a passenger who didn’t come is recorded as having missed the ride', async () => {
  const { ride, hand, actions } = await dayWithPassenger(service);
  await hand.agree(actions.arriveNextStop());
  await service.clock.advance(121_000);
  await actions.refresh();
  await hand.agree(actions.markNoShow());
  expect(ride.missedBy).toBe('PASSENGER');
});
