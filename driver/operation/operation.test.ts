import { QueryObserver } from '@tanstack/react-query';
import { waitFor } from '@testing-library/react-native';

import { answerStopChange } from '@/backend/journeys/stopChanges';
import { OFFER_MS } from '@/backend/rides/aim';
import { boardPassenger, cancelRide, confirmCash } from '@/backend/rides/rides';
import { decideStopChange, quoteStopChange } from '@/backend/rides/stopChange';
import { read } from '@/core/api/read';
import { driverKeys } from '@/core/data/keys';
import { driverQueries } from '@/core/data/queryClient';
import {
  LOCATION_TASK,
  prepareTracking,
  startBackgroundTracking,
} from '@/core/location/driverTracking';
import { backgroundLocationControls } from '@/device/background-location/index.simulated';
import { hapticsControls } from '@/device/haptics/index.simulated';
import { locationControls } from '@/device/location/index.simulated';
import { notificationsControls } from '@/device/notifications/index.simulated';
import { openPageControls } from '@/device/open-page/index.simulated';
import { reachabilityControls } from '@/device/reachability/index.simulated';
import { promiseTag } from '@/domain/messages';
import { venezuelaTime } from '@/domain/venezuelaTime';
import { resolveActiveUnitId } from '@/driver/dispatch/activeUnit';
import { nameAmongOthers, stopOnward } from '@/driver/journey/figures';
import { arriveAtStop } from '@/driver/journey/stopCalls';
import { askAt, line, post, UNIT_ID, UNIT_PATH } from '@/testing/driverAtWork';
import {
  dayWithPassenger,
  handOn,
  openOperation,
  standAt,
  startDay,
  willChoose,
} from '@/testing/driverDay';
import { serviceInTests } from '@/testing/serviceInTests';

import { firstOpenOffer, offerOnSheet, selectedCandidate } from './figures';
import { canAct } from './gate';
import { lookOf } from './toast';

const service = serviceInTests();
const calls = (path: string) => service.faults.calls(`${UNIT_PATH}/${path}`);

const withPassenger = (changes?: Parameters<typeof dayWithPassenger>[1]) =>
  dayWithPassenger(service, changes);

test('a whole day: an offer, the wait, the cash, the drop-off and the end', async () => {
  await startDay();
  notificationsControls.setPermission('granted');
  const ride = askAt(service, 'pasajera', 20, { partySize: 2, fareUsdCents: 150 });
  const operation = openOperation();
  const { actions } = operation;
  const { see, agree, accept, until } = handOn(operation);
  await accept();
  // Tapping the notification opens this unit's operation screen, which shows the request.
  expect(notificationsControls.shown()).toMatchObject([{ data: { unitId: UNIT_ID } }]);
  expect(see()).toMatchObject({
    toast: { text: 'Pasajero agregado al itinerario.' },
    candidates: [],
  });
  expect(see().journey).toMatchObject({ reservedSeats: 2, nextStop: { type: 'PICKUP' } });

  await standAt(20);
  expect(await agree(actions.arriveNextStop())).toBe('¿Ya llegaste al punto?');
  expect(see()).toMatchObject({ waitIsOpen: true, journey: { nextStop: { status: 'ARRIVED' } } });
  expect(ride.arrivedAt).toBeTruthy();

  await agree(actions.completeNextStop());
  expect(see().toast?.text).toBe('Pasajero a bordo. Ahora confirma el cobro.');
  expect(ride.status).toBe('PICKED_UP');

  actions.confirmCashOf(ride.id);
  await actions.confirmBoardedPayment();
  expect(see().toast?.text).toMatch(/^Pago de .+ confirmado por Kelto\.$/);
  expect(ride.paymentStatus).toBe('PAID');

  await standAt(line.length - 1);
  await actions.arriveNextStop();
  expect(see().toast?.text).toMatch(/^Llegaste a la bajada/);
  await agree(actions.completeNextStop());
  expect(see().toast?.text).toBe('Bajada confirmada. Puestos actualizados por Kelto.');
  expect(ride.status).toBe('COMPLETED');

  // The home below shows the earnings as it loaded them before the workday.
  const home = new QueryObserver<{ passages: { today: number } }>(driverQueries, {
    queryKey: driverKeys.finance,
    queryFn: () => read('/driver/finance'),
    initialData: { passages: { today: 0 } },
  });
  const leaveHome = home.subscribe(() => undefined);
  await agree(actions.confirmStop());
  expect(see().summary).toMatchObject({ passengersExited: 2, grossUsd: 1.5 });
  expect(see()).toMatchObject({ journey: null, operation: { unit: { status: 'OFFLINE' } } });
  await until(() => home.getCurrentResult().data?.passages.today);
  leaveHome();
});

test.each(['accepts', 'ignores'])(
  'once the driver %s a reserved passenger’s request, the phone no longer asks for an answer',
  async (answer) => {
    await startDay();
    notificationsControls.setPermission('granted');
    const { world } = service;
    const reservation = world.reservations.all().find(({ state }) => state === 'ACCEPTED')!;
    const { id: rideId } = askAt(service, 'pasajera', 20);
    world.reservations.update(reservation, { state: 'ACTIVATED', rideId });
    const operation = openOperation();
    const { see, agree, accept, until } = handOn(operation);
    await until(() => selectedCandidate(see()));
    const tag = promiseTag('cuenta-mixta', reservation.id);
    notificationsControls.receive({ title: 'Tu viaje reservado', body: '', tag, data: { tag } });
    const isShown = () => notificationsControls.shown().some(({ id }) => id === tag);
    expect(isShown()).toBe(true);
    if (answer === 'accepts') await accept();
    else await agree(operation.actions.ignoreCandidate(selectedCandidate(see())!));
    await until(() => !isShown());
  },
);

describe('after a lost answer', () => {
  const lose = (path: string) => service.faults.next(`${UNIT_PATH}/${path}`, { lostAnswer: true });

  test('the journey shows what was done at the stops, and nothing is done twice', async () => {
    const { ride, hand, actions } = await withPassenger();
    const { see, agree } = hand;
    const [pickup, dropoff] = [`kelto-stops/subida-${ride.id}`, `kelto-stops/bajada-${ride.id}`];

    lose(`${pickup}/arrive`);
    await agree(actions.arriveNextStop());
    expect(see()).toMatchObject({ toast: null, waitIsOpen: true });

    lose(`${pickup}/complete`);
    await agree(actions.completeNextStop());
    expect(see().toast?.text).toBe('Pasajero a bordo. Ahora confirma el cobro.');

    actions.confirmCashOf(ride.id);
    lose(`${pickup}/payment/confirm`);
    await Promise.all([actions.confirmBoardedPayment(), actions.confirmBoardedPayment()]);
    expect(see()).toMatchObject({ payingId: null });
    expect(see().toast?.text).toMatch(/^Pago de .+ confirmado por Kelto\.$/);

    lose(`${dropoff}/arrive`);
    await actions.arriveNextStop();
    lose(`${dropoff}/complete`);
    await agree(actions.completeNextStop());
    expect(see().toast?.text).toBe('Bajada confirmada. Puestos actualizados por Kelto.');
    for (const path of ['payment/confirm', 'complete', 'arrive']) {
      expect(calls(`${pickup}/${path}`)).toBe(1);
    }

    lose('stop');
    await agree(actions.confirmStop());
    expect(see().summary).toMatchObject({ passengersExited: 1 });
  });

  test('an accepted offer, a no-show and a cancelled pickup count as done', async () => {
    const { ride, hand, actions } = await withPassenger();
    const { see, accept, agree } = hand;
    await agree(actions.arriveNextStop());
    await service.clock.advance(121_000);
    await actions.refresh();
    lose(`kelto-stops/subida-${ride.id}/no-show`);
    await agree(actions.markNoShow());
    expect(see().toast?.text).toBe('Ausencia registrada. Reserva liberada por Kelto.');

    const other = askAt(service, 'sinfoto', 30);
    await actions.refresh();
    lose(`kelto-candidates/${other.id}/accept`);
    await accept();
    expect(see().toast?.text).toBe('Pasajero agregado al itinerario.');

    lose(`kelto-stops/subida-${other.id}/no-show`);
    await agree(actions.resolvePickup(`subida-${other.id}`, other.id, 'Ana', true));
    expect(see().toast?.text).toBe('Recogida cancelada. Reserva liberada.');
  });

  test('an incident report reaches administration only once', async () => {
    const { hand, actions } = await withPassenger();
    lose('incidents');
    await actions.reportIncident();
    expect(hand.see().toast?.text).toMatch(/^Incidencia guardada/);
    await actions.refresh();
    expect(hand.see().pendingChanges).toBe(0);
    expect(service.world.incidents.all()).toHaveLength(1);
  });

  test('the error stays while the connection is bad, and disappears once the journey shows the action', async () => {
    await startDay();
    const ride = askAt(service, 'pasajera', 20);
    const operation = openOperation();
    const { see, accept, until } = handOn(operation);
    await until(() => selectedCandidate(see()));
    lose(`kelto-candidates/${ride.id}/accept`);
    service.faults.always(`${UNIT_PATH}/kelto-journey`, { status: 503 });
    await accept();
    expect(see().toast).not.toBeNull();

    service.faults.clear();
    await operation.actions.refresh();
    expect(see()).toMatchObject({ toast: null, journey: { reservedSeats: 1 } });
  });
});

test('the navigator’s question about the arrival closes once the unit drives on', async () => {
  const { ride, hand, actions } = await withPassenger();
  const { see, until, agree } = hand;
  const arrive = () => actions.onNavigationArrival(`subida-${ride.id}`);
  const asked = arrive();
  expect(see().question?.title).toBe('¿Ya llegaste al punto?');
  await standAt(12, 8);
  expect(see().question).not.toBeNull();
  await standAt(25, 8);
  await until(() => !see().question);
  await asked;
  expect(ride.arrivedAt).toBeNull();

  await standAt(12);
  // It doesn't replace another question, since the driver may be about to press "yes" there.
  const fills = actions.toggleManualFull();
  void arrive();
  expect(see().question?.title).toBe('Unidad llena');
  actions.answer(false);
  await fills;
  expect(await agree(arrive())).toBe('¿Ya llegaste al punto?');
  expect(ride.arrivedAt).toBeTruthy();
});

test.each(['onNavigationArrival', 'arriveNextStop'] as const)(
  'an arrival that is confirmed elsewhere closes the question of %s',
  async (asks) => {
    const { ride, hand, actions } = await withPassenger();
    const { see, until, agree } = hand;
    const stopId = `subida-${ride.id}`;
    const asked = actions[asks](stopId);
    await until(() => see().question?.title === '¿Ya llegaste al punto?');
    await arriveAtStop(see().unitId, stopId);
    await actions.refresh();
    await until(() => see().waitIsOpen && !see().question);
    await asked;
    await agree(actions.completeNextStop());
    expect(ride.boardedAt).toBeTruthy();
  },
);

test('a driver who arrives early at a reserved pickup learns how long the wait may take', async () => {
  const agreedAt = service.clock.now() + 13 * 60_000;
  const { hand, actions } = await withPassenger({ agreedAt });
  const arrival = actions.arriveNextStop();
  await hand.until(() => hand.see().question);
  expect(hand.see().question?.message).toContain(venezuelaTime(new Date(agreedAt).toISOString()));
  actions.answer(false);
  await arrival;
});

test('cash is confirmed only for the amount shown, and an unclear answer doesn’t count', async () => {
  const { ride, hand, actions } = await withPassenger();
  const path = `kelto-stops/subida-${ride.id}/payment/confirm`;
  await hand.agree(actions.arriveNextStop());
  await hand.agree(actions.completeNextStop());

  const { fareUsdCents } = ride;
  service.world.rides.update(ride, { fareUsdCents: 400 });
  actions.confirmCashOf(ride.id);
  await actions.confirmBoardedPayment();
  expect(hand.see().toast?.text).toMatch(/^El importe o método de pago cambió/);
  expect(calls(path)).toBe(0);

  service.world.rides.update(ride, { fareUsdCents });
  await actions.refresh();
  actions.confirmCashOf(ride.id);
  service.faults.next(`${UNIT_PATH}/${path}`, { status: 503 });
  await actions.confirmBoardedPayment();
  expect(hand.see().toast?.text).toMatch(/^El cobro quedó sin respuesta verificable/);
  expect([calls(path), ride.paymentStatus]).toEqual([1, 'DUE']);
  await actions.refresh();
  expect(hand.see().toast).not.toBeNull();

  // The cash was confirmed after all, and only the answer was lost.
  confirmCash(service.world, ride);
  await actions.refresh();
  expect(hand.see().toast).toBeNull();
});

test('the message about a full unit changes when the end of the line opens its seats', async () => {
  const { ride, hand, actions } = await withPassenger();
  boardPassenger(service.world, ride);
  await hand.agree(actions.toggleManualFull());
  expect(hand.see().toast?.text).toBe('Unidad llena. Nuevas solicitudes pausadas.');
  await post('/driver/location', { unitId: UNIT_ID, ...line.at(-1), speed: 0, accuracy: 9 });
  await actions.refresh();
  expect(hand.see()).toMatchObject({
    journey: { manualFull: false },
    toast: { text: 'Cupos habilitados. Autopiloto activo.' },
  });
});

test('if a passenger cancels during a question, the wait for the next one opens after it', async () => {
  const { ride, hand, actions } = await withPassenger();
  const { see, until, agree } = hand;
  const next = askAt(service, 'sinfoto', 12);
  await post(`${UNIT_PATH}/kelto-candidates/${next.id}/accept`);
  await agree(actions.arriveNextStop());
  const boarding = actions.completeNextStop();
  await until(() => see().question);
  cancelRide(service.world, ride, 'Hoy no.');
  await actions.refresh();
  expect(see()).toMatchObject({ waitIsOpen: false, journey: { nextStop: { requestId: next.id } } });
  await agree(boarding, false);
  expect(see().waitIsOpen).toBe(true);
  await agree(actions.completeNextStop());
  expect(next.status).toBe('PICKED_UP');
});

test('a driver who has forgotten to confirm a boarding is led on, and still asked about it', async () => {
  const { ride, hand, actions } = await withPassenger();
  const { see, agree } = hand;
  const next = askAt(service, 'sinfoto', 40);
  await post(`${UNIT_PATH}/kelto-candidates/${next.id}/accept`);
  const pass = async (index: number) => {
    await service.clock.advance(2000);
    await post('/driver/location', { unitId: UNIT_ID, ...line[index], speed: 9, accuracy: 9 });
    await actions.refresh();
  };
  await pass(12);
  await agree(actions.arriveNextStop());
  expect(stopOnward(see())).toBeNull();
  expect(see().waitIsOpen).toBe(true);
  await pass(25);
  // A driver who stands still may be waiting a little further on.
  expect(see().waitIsOpen).toBe(true);
  await standAt(25, 9);
  await waitFor(() => expect(see().waitIsOpen).toBe(false), { timeout: 5000 });
  expect(see()).toMatchObject({
    journey: {
      nextStop: { requestId: ride.id },
      navigationPlan: { stopId: `subida-${next.id}` },
    },
  });
  expect(stopOnward(see())).toMatchObject({ requestId: next.id });
  expect(nameAmongOthers(see(), see().journey!.nextStop!)).toBe('Pasajera Kelto');
});

test('nobody gets off without an answer about the cash, and an unpaid drop-off leaves it due', async () => {
  const { ride, hand, actions } = await withPassenger();
  await hand.agree(actions.arriveNextStop());
  await hand.agree(actions.completeNextStop());
  await actions.arriveNextStop();
  willChoose('cancel', 'NOT_RECEIVED');
  await hand.agree(actions.completeNextStop());
  expect(ride.status).toBe('PICKED_UP');
  await hand.agree(actions.completeNextStop());
  expect(hand.see().toast?.text).toBe('Bajada confirmada. Pago pendiente de revisión.');
  expect(ride).toMatchObject({ status: 'COMPLETED', paymentStatus: 'DUE' });
});

test('four passengers get off at one stop after one arrival, and each pays for themselves', async () => {
  const { ride, hand, actions } = await withPassenger();
  const others = ['sinfoto', 'sinunidad', 'conductor'].map((who) => askAt(service, who, 12));
  for (const { id } of others) await post(`${UNIT_PATH}/kelto-candidates/${id}/accept`);
  const rides = [ride, ...others];
  for (const each of rides) boardPassenger(service.world, each);
  await post('/driver/location', { unitId: UNIT_ID, ...line.at(-1), speed: 0, accuracy: 9 });
  await actions.refresh();
  await actions.arriveNextStop();
  willChoose('RECEIVED', 'NOT_RECEIVED', 'RECEIVED', 'RECEIVED');
  for (const each of rides) {
    expect(hand.see().journey?.nextStop).toMatchObject({ requestId: each.id, status: 'ARRIVED' });
    await hand.agree(actions.completeNextStop());
  }
  expect(rides.map(({ status, paymentStatus }) => [status, paymentStatus])).toEqual([
    ['COMPLETED', 'PAID'],
    ['COMPLETED', 'DUE'],
    ['COMPLETED', 'PAID'],
    ['COMPLETED', 'PAID'],
  ]);
});

test('the driver is asked about an unpaid surcharge before the passenger gets off', async () => {
  const { ride, hand, actions } = await withPassenger({
    destination: { label: 'Donde me convenga' },
    corridorDropoff: null,
  });
  const { world } = service;
  await hand.agree(actions.arriveNextStop());
  await hand.agree(actions.completeNextStop());
  confirmCash(world, ride);
  const { id: proposalId } = quoteStopChange(world, ride, ride.meetingPoint);
  decideStopChange(world, ride, { proposalId, decision: 'REQUEST' });
  world.rides.update(ride, {
    stopChange: ride.stopChange && { ...ride.stopChange, extraCents: 100 },
  });
  answerStopChange(world, ride, { proposalId, decision: 'ACCEPT' });
  await actions.refresh();
  await actions.arriveNextStop();
  willChoose('NOT_RECEIVED');
  const leaving = actions.completeNextStop();
  await hand.until(() => hand.see().question);
  expect(hand.see().question?.message).toMatch(/Efectivo · Bs\. 36,50 · Pago pendiente\.$/);
  await hand.agree(leaving);
  expect(hand.see().toast?.text).toBe('Bajada confirmada. Pago pendiente de revisión.');
  expect(ride).toMatchObject({ status: 'COMPLETED', stopChange: { surcharge: { status: 'DUE' } } });
});

test('if another phone has closed the stop, the driver is told and nothing is sent', async () => {
  const { ride, hand, actions } = await withPassenger();
  const stop = `kelto-stops/subida-${ride.id}`;
  const arriving = hand.agree(actions.arriveNextStop());
  await post(`${UNIT_PATH}/${stop}/no-show`, { driverDidNotPickup: true });
  await arriving;
  expect(hand.see().toast?.text).toBe(
    'El itinerario cambió. Actualiza la ruta antes de confirmar.',
  );
  expect(calls(`${stop}/arrive`)).toBe(0);
});

describe('without a connection', () => {
  beforeEach(() =>
    jest.useFakeTimers({ advanceTimers: true, doNotFake: ['nextTick', 'setImmediate'] }),
  );
  afterEach(() => jest.useRealTimers());

  test('the driver can keep working for three minutes, and everything is sent once afterwards', async () => {
    const { hand, actions } = await withPassenger();
    const { see, until } = hand;
    reachabilityControls.set(false);
    await until(() => !see().online);

    await actions.pauseOrResume();
    expect(see().toast?.text).toBe('Pausa guardada. Se sincronizará al recuperar conexión.');
    actions.describeIncident({ incidentType: 'SECURITY', incidentNote: '  ' });
    await actions.reportIncident();
    await jest.advanceTimersByTimeAsync(180_000);
    expect(see().operation?.unit.status).toBe('PAUSED');
    expect(see()).toMatchObject({ journey: { nextStop: { type: 'PICKUP' } }, toast: null });
    expect(see().pendingChanges).toBeGreaterThanOrEqual(2);
    await hand.agree(actions.arriveNextStop());
    expect(see().toast?.text).toBe('Necesitas conexión para marcar la llegada.');

    reachabilityControls.set(true);
    await until(() => see().online && see().pendingChanges === 0);
    await actions.refresh();
    await jest.advanceTimersByTimeAsync(5000);
    expect(see().toast).toBeNull();
    expect(see().operation?.unit.status).toBe('PAUSED');
    expect(service.world.units.get(UNIT_ID)?.workday?.paused).toBe(true);
    expect(service.world.incidents.all()).toMatchObject([{ type: 'SECURITY', severity: 'HIGH' }]);
  });

  test('a call that hangs is given up, and the driver can try again', async () => {
    const { ride, hand, actions } = await withPassenger();
    const arrive = `kelto-stops/subida-${ride.id}/arrive`;
    service.faults.next(`${UNIT_PATH}/${arrive}`, { delayMs: 3_600_000 });
    const arriving = hand.agree(actions.arriveNextStop());
    await hand.until(() => calls(arrive) === 1);
    await jest.advanceTimersByTimeAsync(21_000);
    await arriving;
    expect(hand.see()).toMatchObject({ busy: false, waitIsOpen: false });
    expect(hand.see().toast?.text).toMatch(/^La conexión tardó demasiado/);

    await hand.agree(actions.arriveNextStop());
    expect(hand.see()).toMatchObject({ toast: null, waitIsOpen: true });
  });
});

test('a break that the service can’t record now is saved, and the next refresh doesn’t undo it', async () => {
  const { hand, actions } = await withPassenger();
  service.faults.next(`${UNIT_PATH}/pause`, { status: 503 });
  service.faults.next('/driver/offline-sync', { status: 503 });
  await actions.pauseOrResume();
  await actions.refresh();
  expect(hand.see()).toMatchObject({
    pendingChanges: 1,
    operation: { unit: { status: 'PAUSED' } },
  });
  await actions.refresh();
  expect(hand.see()).toMatchObject({
    pendingChanges: 0,
    operation: { unit: { status: 'PAUSED' } },
  });

  locationControls.setServicesEnabled(false);
  await actions.pauseOrResume();
  const text = 'Activa la ubicación del teléfono para activar tu unidad.';
  expect(hand.see()).toMatchObject({ toast: { text }, operation: { unit: { status: 'PAUSED' } } });
  locationControls.setServicesEnabled(true);

  service.faults.next(`${UNIT_PATH}/resume`, { status: 409, message: 'Hoy no.' });
  await actions.pauseOrResume();
  expect(hand.see()).toMatchObject({ toast: { text: 'Hoy no.' }, pendingChanges: 0 });
});

test('a driver who ends a long break isn’t warned about a lost GPS signal', async () => {
  await startDay();
  notificationsControls.setPermission('granted');
  const operation = openOperation();
  const { actions } = operation;
  const { see, until } = handOn(operation);
  await until(() => see().operation);
  await actions.pauseOrResume();
  for (let time = 0; time < 10; time += 1) {
    await service.clock.advance(15_000);
    await actions.refresh();
  }
  expect(see().operation).toMatchObject({ unit: { status: 'PAUSED' }, gps: { healthy: false } });
  await actions.pauseOrResume();
  expect(see().operation?.unit.status).toBe('ACTIVE');
  const titles = notificationsControls.shown().map(({ title }) => title);
  expect(titles).not.toContain('GPS sin señal');
});

test('during a break, the vehicle is tracked and the screen stays on until the last passenger has gone', async () => {
  const { ride, hand, actions } = await withPassenger();
  await startBackgroundTracking(UNIT_ID);
  const isFollowed = () => LOCATION_TASK in backgroundLocationControls.running();
  await actions.pauseOrResume();
  const refuseResume = async () => {
    service.faults.next(`${UNIT_PATH}/resume`, { status: 409, message: 'Hoy no.' });
    await actions.pauseOrResume();
    expect(hand.see().toast?.text).toBe('Hoy no.');
  };
  await refuseResume();
  await service.clock.advance(2000);
  expect(await resolveActiveUnitId(true)).toBeNull();
  const { lat = 0, lng = 0 } = line[14] ?? {};
  const fix = { latitude: lat, longitude: lng, speed: 8, heading: 0, accuracy: 9, timestamp: 0 };
  await backgroundLocationControls.deliver(LOCATION_TASK, { fixes: [fix] });
  expect(service.world.fixes.get(UNIT_ID)).toMatchObject({ lat });

  cancelRide(service.world, ride, 'Hoy no.');
  expect([isFollowed(), openPageControls.isAwake()]).toEqual([true, true]);
  await actions.refresh();
  await hand.until(() => !isFollowed());
  expect(openPageControls.isAwake()).toBe(false);
  await actions.pauseOrResume();
  expect([isFollowed(), openPageControls.isAwake()]).toEqual([true, true]);

  await actions.pauseOrResume();
  await refuseResume();
  expect(isFollowed()).toBe(false);
  // Position updates that were started for a resume that never took place belong to no unit. They
  // end with the workday.
  await prepareTracking();
  await hand.agree(actions.confirmStop());
  expect(isFollowed()).toBe(false);
});

test('an answer that was requested before an action doesn’t undo that action', async () => {
  const { hand, actions } = await withPassenger();
  const asked = calls('operation');
  service.faults.next(`${UNIT_PATH}/kelto-guidance`, { delayMs: 400 });
  const late = actions.refresh();
  await hand.until(() => calls('operation') > asked);
  service.faults.next(`${UNIT_PATH}/pause`, { status: 503 });
  await actions.pauseOrResume();
  await late;
  expect(hand.see().operation?.unit.status).toBe('PAUSED');
});

test('with twelve offers, the driver can open any of them, and closing one brings up the next', async () => {
  await startDay();
  const operation = openOperation();
  const { see, until } = handOn(operation);
  await until(() => see().operation);
  for (let index = 0; index < 12; index += 1) askAt(service, `pasajera-${index}`, 10 + index);
  await operation.actions.refresh();
  expect(see().candidates).toHaveLength(12);
  const [first, second, third] = see().candidates;
  operation.actions.openOffer(third?.requestId);
  expect(selectedCandidate(see())).toBe(third);
  expect(firstOpenOffer(see())).toBe(first);
  operation.actions.closeCandidate();
  expect(selectedCandidate(see())).toBe(first);
  operation.actions.closeCandidate();
  expect(selectedCandidate(see())).toBe(second);
  expect(firstOpenOffer(see())).toBe(second);

  // The driver closes the offer while it is being accepted.
  const accepting = operation.actions.acceptCandidate(second!);
  operation.actions.closeCandidate();
  await accepting;
  expect(selectedCandidate(see())?.requestId).toBe(see().candidates[2]?.requestId);
});

test('a tapped notification brings its request to the front of the open screen', async () => {
  await startDay();
  notificationsControls.setPermission('granted');
  const first = askAt(service, 'pasajera', 12);
  const operation = openOperation();
  const { see, until } = handOn(operation);
  await until(() => selectedCandidate(see())?.requestId === first.id);
  operation.actions.openOffer(first.id);
  const reserved = askAt(service, 'sinfoto', 20);
  const data = { type: 'JOURNEY_UPDATED', unitId: UNIT_ID, requestId: reserved.id };
  // The first refresh after the tap fails.
  service.faults.next(`${UNIT_PATH}/operation`, { status: 503 });
  notificationsControls.tap(
    notificationsControls.receive({ title: 'Tu viaje reservado', body: '', data }),
  );
  await until(() => selectedCandidate(see())?.requestId === reserved.id);
  expect(offerOnSheet(see())).toBeNull();
});

test('an offer that returns to the list is announced again, but its sheet doesn’t open by itself', async () => {
  await startDay();
  const operation = openOperation();
  const { see, until } = handOn(operation);
  await until(() => see().operation);
  const { id } = askAt(service, 'pasajera', 20);
  await operation.actions.refresh();
  operation.actions.openOffer(id);
  // One answer is missing, so the sheet closes until the next one arrives.
  service.faults.next(`${UNIT_PATH}/kelto-journey/candidates`, { status: 503 });
  await operation.actions.refresh();
  expect(offerOnSheet(see())).toBeNull();
  await operation.actions.refresh();
  expect(offerOnSheet(see())?.requestId).toBe(id);
  // Only once, since it has never left the list.
  expect(hapticsControls.felt()).toEqual(['success']);

  await service.clock.advance(OFFER_MS);
  await operation.actions.refresh();
  expect(see().candidates).toEqual([]);
  await service.clock.advance(25_000);
  await operation.actions.refresh();
  expect(see().candidates).toMatchObject([{ requestId: id }]);
  expect(offerOnSheet(see())).toBeNull();
  expect(hapticsControls.felt()).toEqual(['success']);
});

test('accepting a recommended group that has just gone is shown as a failure', async () => {
  await startDay();
  const operation = openOperation();
  const { see, until } = handOn(operation);
  await until(() => see().autopilotIsKnown);
  const rides = [askAt(service, 'pasajera', 12)];
  await operation.actions.refresh();
  expect(see()).toMatchObject({ candidates: [{}], bundle: null }); // it needs no group to be shown
  rides.push(askAt(service, 'otra', 13));
  await operation.actions.refresh();
  expect(see().bundle).toMatchObject({ passengerCount: 2 });
  for (const ride of rides) cancelRide(service.world, ride, 'Hoy no.');
  await operation.actions.acceptBundle();
  const { toast } = see();
  expect(toast?.text).toContain('La recomendación cambió.');
  expect(toast && lookOf(toast).tone).toBe('danger');
});

test('a driver can deal with passengers only while the unit stands still', async () => {
  const { hand } = await withPassenger();
  await hand.until(() => canAct(hand.see()));
  await standAt(13, 4);
  await hand.until(() => !canAct(hand.see()));
});
