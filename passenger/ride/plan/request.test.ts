import { waitFor } from '@testing-library/react-native';

import {
  boardPassenger,
  cancelRide,
  completeRide,
  createRide,
  matchRide,
} from '@/backend/rides/rides';
import { sampleRide } from '@/backend/seeds/sampleRide';
import { recordFix } from '@/backend/units/units';
import { api } from '@/core/api/client';
import { passengerKeys } from '@/core/data/keys';
import { passengerQueries } from '@/core/data/queryClient';
import { pause } from '@/core/tools/pause';
import { appStateControls } from '@/device/app-state/index.simulated';
import { locationControls } from '@/device/location/index.simulated';
import { reachabilityControls } from '@/device/reachability/index.simulated';
import type { LegalDocument } from '@/domain/legal';
import { openPlanner, standAlong } from '@/testing/passengerPlan';
import { serviceInTests } from '@/testing/serviceInTests';
import { alongRoute, ZONE_ID } from '@/testing/workingUnit';

import { readActiveRide } from '../activeRide';
import { paymentView } from '../live/view/texts';
import { readPlannerParams } from './params';
import { fareFigures, isQuoteValid } from './quoteFigures';

const service = serviceInTests();
const CREATE = '/client/ride-requests';
const WALLET = 'wallet/cuenta-pasajera';
const ridesOf = () =>
  service.world.rides
    .all()
    .filter(
      ({ passengerId, status }) => passengerId === 'cuenta-pasajera' && status === 'SEARCHING',
    );

/** What the map hands over with a vehicle that was chosen there. */
function aimedAtVehicle(quickFlexible: string) {
  const [journey] = service.world.journeys.all().filter(({ unitId }) => unitId === 'unidad-mixta');
  const [here, there] = [alongRoute(1500), alongRoute(4000)];
  return readPlannerParams({
    quickNonce: '1',
    quickUnitId: 'unidad-mixta',
    quickJourneyId: journey!.id,
    quickTargetZoneId: ZONE_ID,
    quickFlexible,
    originMapLat: `${here.lat}`,
    originMapLng: `${here.lng}`,
    destinationMapLat: `${there.lat}`,
    destinationMapLng: `${there.lng}`,
  });
}

test('a confirmed price becomes one ride, however often the button is pressed', async () => {
  const { planTrip, actions, plan, ride } = await openPlanner(service);
  await planTrip('KELTO_BALANCE');
  await Promise.all([actions.requestRide(), actions.requestRide()]);
  expect(plan().message).toBe('');
  expect(ride().ride).toMatchObject({ status: 'SEARCHING', paymentStatus: 'HELD' });
  expect(ridesOf()).toHaveLength(1);
});

test('the driver comes to the place chosen on the map, wherever the phone is by then', async () => {
  const { planTrip, planner, actions, plan, until } = await openPlanner(service);
  const { lat, lng } = alongRoute(2000);
  planner.hear(
    readPlannerParams({ mapPicked: 'origin:1', originMapLat: `${lat}`, originMapLng: `${lng}` }),
  );
  await until(() => plan().originIsPinned);
  await planTrip();
  await standAlong(1000);
  await actions.requestRide();
  expect(ridesOf()).toMatchObject([{ origin: { lat, lng } }]);
});

test.each([
  ['and a free drop-off', '1'],
  ['and a destination', '0'],
])(
  'who walks on with a vehicle %s sees the new meeting point before they ask for it',
  async (_, quickFlexible) => {
    const { planner, actions, plan, until } = await openPlanner(service, { isDirect: true });
    planner.hear(aimedAtVehicle(quickFlexible));
    actions.choosePayment('USD_CASH');
    await until(() => isQuoteValid(plan()));
    if (quickFlexible === '0') actions.goToStep(4);
    await standAlong(1700);
    await actions.requestRide();
    expect(plan().message).toMatch(/^El punto de recogida cambió\./);
    expect(ridesOf()).toEqual([]);
    await until(() => isQuoteValid(plan()) && !plan().isQuoting);
    await actions.requestRide();
    const { lat, lng } = alongRoute(1700);
    expect(ridesOf()).toMatchObject([{ origin: { lat, lng } }]);
  },
);

test.each([
  [4, 50, true],
  [4, 80, false],
  [1, 4, true],
  [1, 30, false],
] as const)(
  'on page %i a phone that is measured %i m further on still has its price: %s',
  async (step, meters, isSame) => {
    const { planTrip, actions, plan } = await openPlanner(service);
    await planTrip();
    actions.goToStep(step);
    await standAlong(1500 + meters);
    // The planner does this each time that its screen comes to the front.
    await actions.locateOrigin();
    expect(isQuoteValid(plan())).toBe(isSame);
  },
);

test("a ride that was asked for elsewhere isn't told what a former plan has to say", async () => {
  const { planTrip, actions, plan, ride, until } = await openPlanner(service);
  await planTrip();
  actions.goToStep(1);
  createRide(service.world, 'cuenta-pasajera', sampleRide());
  await until(() => ride().ride);
  // No line leads on from there.
  await locationControls.moveTo({ latitude: 9.9, longitude: -63.4 });
  await actions.locateOrigin();
  await new Promise((resolve) => setTimeout(resolve, 1000));
  expect(plan().message).toBe('');
});

test('a free ride needs no balance, and whoever has used it since is asked before they pay', async () => {
  const { planTrip, planner, actions, plan, ride } = await openPlanner(service);
  const { accounts, ledger } = service.world;
  ledger.move('fee/all', WALLET, 'kelto', ledger.balance(WALLET));
  planner.know({ balanceUsd: 0, hasFreeRide: true });
  await planTrip('KELTO_BALANCE');
  expect(fareFigures(plan())).toMatchObject({ totalText: 'Gratis', paymentIssue: null });
  await actions.requestRide();
  expect(plan().message).toMatch(/^Tu viaje gratis ya se usó\./);
  expect(ridesOf()).toEqual([]);

  // Somebody whom the passenger has invited makes their first trip, which earns a free ride.
  accounts.update(accounts.get('cuenta-vecindad-5')!, { firstPaidTripAt: service.clock.now() });
  await actions.requestRide();
  expect(ride().ride).toMatchObject({ paymentStatus: 'HELD', freeRide: true });
  expect(paymentView(ride())).toMatch(/No usamos tu saldo/);
  expect(ledger.balance(WALLET)).toBe(0);
});

test('the balance is read again when another phone has spent it', async () => {
  const { planTrip, actions, plan } = await openPlanner(service);
  const { ledger } = service.world;
  passengerQueries.setQueryData(passengerKeys.accessWallet, { wallet: { balanceUsd: 25 } });
  await planTrip('KELTO_BALANCE');
  ledger.move('fee/all', WALLET, 'kelto', ledger.balance(WALLET));
  await actions.requestRide();
  expect(plan().message).toBe('No tienes saldo suficiente.');
  expect(passengerQueries.getQueryState(passengerKeys.accessWallet)?.isInvalidated).toBe(true);
});

test('a request whose answer is lost is found again, and never made twice', async () => {
  const { planTrip, actions, plan, ride } = await openPlanner(service);
  await planTrip();
  service.faults.next(CREATE, { lostAnswer: true });
  await actions.requestRide();
  expect(plan().message).toBe('Tu solicitud se registró. Recuperamos la confirmación desde Kelto.');
  expect(ride().ride?.id).toBe(ridesOf()[0]?.id);
  expect(ridesOf()).toHaveLength(1);
});

test('while nobody can tell what became of a request, none goes out', async () => {
  const { planner, planTrip, actions, plan, ride } = await openPlanner(service);
  const { lat, lng } = alongRoute(2000);
  planner.hear(
    readPlannerParams({ mapPicked: 'origin 1', originMapLat: `${lat}`, originMapLng: `${lng}` }),
  );
  await planTrip();
  const before = service.faults.calls(CREATE);
  service.faults.next(CREATE, { lostAnswer: true });
  // The phone can't learn of the ride, neither by asking nor by the news of the channel.
  service.faults.always(/ride-requests\/(active|viaje)/, { status: 503 });
  await actions.requestRide();
  expect(plan()).toMatchObject({ isUnconfirmed: true, stage: 'READY' });
  expect(plan().message).toMatch(/^No podemos confirmar si tu solicitud llegó a Kelto\./);

  await actions.requestRide();
  expect(plan().message).toMatch(/^Aún no pudimos comprobar tu solicitud anterior\./);
  expect(service.faults.calls(CREATE)).toBe(before + 1);

  service.faults.clear();
  await actions.requestRide();
  expect(plan().message).toBe('Recuperamos tu solicitud anterior; no creamos otra.');
  expect(ride().ride?.id).toBe(ridesOf()[0]?.id);
  expect(ridesOf()).toHaveLength(1);
  // Whoever has to ask again is still fetched where they chose.
  expect(plan().originIsPinned).toBe(true);
});

describe('on a slow line', () => {
  const PREVIEW = `${CREATE}/preview`;

  test.each([
    ['another way to pay', { paymentMethod: 'KELTO_BALANCE' }],
    ['the step before', { step: 3 }],
    ['more seats', { partySize: 2 }],
  ] as const)('a press stands for the wishes of that moment: %s ends it', async (_, change) => {
    const { planTrip, actions, planner, plan, ride, until } = await openPlanner(service);
    await planTrip();
    const asked = service.faults.calls(PREVIEW);
    service.faults.next(PREVIEW, { delayMs: 300 });
    const pressed = actions.requestRide();
    await until(() => service.faults.calls(PREVIEW) > asked);
    planner.store.setState(change);
    await pressed;
    expect(plan()).toMatchObject({ stage: 'READY', message: '', ...change });
    expect(ride().ride).toBeNull();
    expect(ridesOf()).toHaveLength(0);
  });

  test('who pressed for a free ride pays for none, though it turns out meanwhile that it is used', async () => {
    const { planTrip, actions, planner, plan, until } = await openPlanner(service);
    planner.know({ hasFreeRide: true });
    await planTrip('KELTO_BALANCE');
    const asked = service.faults.calls(PREVIEW);
    service.faults.next(PREVIEW, { delayMs: 300 });
    const pressed = actions.requestRide();
    await until(() => service.faults.calls(PREVIEW) > asked);
    planner.know({ hasFreeRide: false });
    await pressed;
    expect(plan().message).toMatch(/^Tu viaje gratis ya se usó\./);
    expect(ridesOf()).toHaveLength(0);
  });

  test('a search that is given up before it was sent makes no ride, and the next one does', async () => {
    const { planTrip, actions, plan, ride, until } = await openPlanner(service);
    await planTrip('KELTO_BALANCE');
    const sent = service.faults.calls(CREATE);
    service.faults.next(PREVIEW, {});
    service.faults.next(PREVIEW, { delayMs: 300 });
    const pressed = actions.requestRide();
    await until(() => plan().stage === 'SEARCHING');
    await actions.cancelSearch();
    expect(plan()).toMatchObject({ stage: 'READY', isRequesting: false });
    await pressed;
    expect(service.faults.calls(CREATE)).toBe(sent);
    await actions.requestRide();
    expect(ride().ride).toMatchObject({ status: 'SEARCHING' });
  });

  type OpenPlanner = Awaited<ReturnType<typeof openPlanner>>;

  async function giveUpOnItsWay({ planTrip, actions, until }: OpenPlanner, lostAnswer = false) {
    await planTrip('KELTO_BALANCE');
    const sent = service.faults.calls(CREATE);
    service.faults.next(CREATE, { delayMs: 300, lostAnswer });
    const pressed = actions.requestRide();
    await until(() => service.faults.calls(CREATE) > sent);
    await actions.cancelSearch();
    return { pressed };
  }

  test.each([
    ['', false],
    [', also when its answer is lost', true],
  ])(
    'one that was on its way when it was given up is cancelled, and the money comes back%s',
    async (_, isLost) => {
      const planner = await openPlanner(service);
      const { pressed } = await giveUpOnItsWay(planner, isLost);
      await pressed;
      expect(planner.ride()).toMatchObject({
        ride: null,
        message: expect.stringMatching(/^Tu dinero volvió/),
      });
      // It would hide that one.
      expect(planner.plan().message).toBe('');
      expect(ridesOf()).toHaveLength(0);
    },
  );

  test('the trip that is planned after one was given up stays when the ride comes late', async () => {
    const planner = await openPlanner(service);
    const { actions, plan, ride } = planner;
    const { pressed } = await giveUpOnItsWay(planner);
    const { lat, lng } = alongRoute(3000);
    const home = { id: 'casa', label: 'Casa', address: 'Calle 5', kind: 'HOME', lat, lng } as const;
    const chosen = actions.chooseSavedPlace(home);
    actions.chooseSeats(2);
    actions.choosePayment('CASH');
    await Promise.all([chosen, pressed]);
    expect(ride().end).toMatchObject({ reason: 'CANCELLED' });
    const wishes = { destination: { label: 'Casa' }, partySize: 2, paymentMethod: 'CASH' };
    expect(plan()).toMatchObject(wishes);
  });

  test('one that was left behind is cancelled again when that fails at first', async () => {
    const planner = await openPlanner(service);
    const { pressed } = await giveUpOnItsWay(planner);
    planner.close();
    service.faults.always(/ride-requests\/viaje/, { status: 503 });
    await pressed;
    expect(ridesOf()).toHaveLength(1);
    service.faults.clear();
    await waitFor(() => expect(ridesOf()).toHaveLength(0), { timeout: 8000 });
  });

  test('whoever gives up one for a vehicle can leave for another vehicle before its answer comes', async () => {
    const { planner, actions, plan, left, until } = await openPlanner(service, { isDirect: true });
    planner.hear(aimedAtVehicle('1'));
    actions.choosePayment('USD_CASH');
    await until(() => isQuoteValid(plan()));
    const sent = service.faults.calls(CREATE);
    service.faults.next(CREATE, { delayMs: 300 });
    const pressed = actions.requestRide();
    await until(() => service.faults.calls(CREATE) > sent);
    await actions.cancelSearch();
    actions.backPlanner();
    expect(left).toEqual(['back']);
    await pressed;
    expect(ridesOf()).toHaveLength(0);
  });

  test.each([
    ['refused', {}],
    ['lost', { status: 503 }],
    ['lost, and nothing can be looked up', { status: 503 }, true],
  ])(
    'a ride of another screen outlives a search that was given up before: %s',
    async (...given) => {
      const [, fault, isBlind = false] = given;
      const { planTrip, actions, plan, ride, live, until } = await openPlanner(service);
      await planTrip();
      const sent = service.faults.calls(CREATE);
      service.faults.next(CREATE, { delayMs: 600, ...fault });
      const pressed = actions.requestRide();
      await until(() => service.faults.calls(CREATE) > sent);
      await actions.cancelSearch();
      if (isBlind) {
        service.faults.always(`${CREATE}/active`, { status: 503 });
        await pressed;
        expect(plan().isUnconfirmed).toBe(true);
      }
      const next = createRide(service.world, 'cuenta-pasajera', {
        ...sampleRide(),
        quoteId: 'otra',
      });
      service.faults.clear();
      live.adoptRide((await readActiveRide())!);
      await pressed;
      await until(() => !plan().isUnconfirmed);
      expect(ride()).toMatchObject({ ride: { id: next.id }, cancelling: false });
      expect(next.status).toBe('SEARCHING');
      expect(plan().message).toBe('');
    },
  );

  /** A search is given up whose request has gone out, and nobody can tell what became of it. */
  async function giveUpUnheard() {
    const planner = await openPlanner(service);
    await planner.planTrip('KELTO_BALANCE');
    const sent = service.faults.calls(CREATE);
    service.faults.next(CREATE, { lostAnswer: true, delayMs: 300 });
    service.faults.always(/ride-requests\/(active|viaje)/, { status: 503 });
    const pressed = planner.actions.requestRide();
    await planner.until(() => service.faults.calls(CREATE) > sent);
    await planner.actions.cancelSearch();
    return { ...planner, pressed };
  }

  test.each([
    ['', false],
    [', and the screen is left', true],
  ])(
    'one that was given up is cancelled also when only a later look finds it%s',
    async (_, isLeft) => {
      const { actions, plan, close, pressed, ride } = await giveUpUnheard();
      if (isLeft) close();
      await pressed;
      expect(plan().isUnconfirmed).toBe(true);
      expect(ridesOf()).toHaveLength(1);
      // The passenger looks at their plan again, and isn't led on from there.
      actions.goToStep(1);
      service.faults.clear();
      await waitFor(() => expect(ridesOf()).toHaveLength(0), { timeout: 8000 });
      await waitFor(() => expect(ride().ride).toBeNull());
      expect(plan().step).toBe(1);
    },
  );

  test('whoever asks again for one that was given up sees its end, and waits for nobody', async () => {
    const { actions, plan, ride, live, pressed } = await giveUpUnheard();
    await pressed;
    service.faults.clear();
    await actions.requestRide();
    expect(ride().ride).toMatchObject({ status: 'SEARCHING' });
    cancelRide(service.world, ridesOf()[0]!, 'Prueba.');
    await live.actions.refresh();
    expect(ride().ride).toBeNull();
    expect(plan().stage).toBe('READY');
  });

  test('whoever gets that one back for another trip, and cancels it, goes on with the other trip', async () => {
    const { actions, plan, ride, pressed, until } = await giveUpUnheard();
    await pressed;
    const { lat, lng } = alongRoute(3000);
    const home = { id: 'casa', label: 'Casa', address: 'Calle 5', kind: 'HOME', lat, lng } as const;
    await actions.chooseSavedPlace(home);
    actions.chooseSeats(2);
    actions.choosePayment('CASH');
    actions.goToStep(2);
    // In doubt no price is asked for by itself.
    await actions.retryQuote();
    actions.goToStep(4);
    service.faults.clear();
    await actions.requestRide();
    expect(plan().message).toBe('Recuperamos tu solicitud anterior; no creamos otra.');
    await until(() => ride().ride);
    await actions.cancelSearch();
    const wishes = { destination: { label: 'Casa' }, partySize: 2, stage: 'READY' };
    expect(plan()).toMatchObject(wishes);
    expect(ride().ride).toBeNull();
  });

  test('the next request goes on when one that was given up comes and ends meanwhile', async () => {
    const { planTrip, actions, plan, ride, live, until } = await openPlanner(service);
    await planTrip();
    service.faults.next(PREVIEW, {});
    service.faults.next(PREVIEW, { delayMs: 600 });
    const pressed = actions.requestRide();
    await until(() => plan().isRequesting);
    const former = createRide(service.world, 'cuenta-pasajera', {
      ...sampleRide(),
      quoteId: 'dejada',
    });
    live.store.setState({ givenUpQuoteId: 'dejada' });
    live.adoptRide((await readActiveRide())!);
    cancelRide(service.world, former, 'Prueba.');
    await live.actions.refresh();
    expect(ride().ride).toBeNull();
    await pressed;
    expect(ride().ride).toMatchObject({ status: 'SEARCHING' });
  });
});

test('a way that is measured late ends no request', async () => {
  const { planTrip, planner, actions, plan, ride, until } = await openPlanner(service);
  await planTrip();
  service.faults.next('/maps/directions', { delayMs: 900 });
  const { lat, lng } = alongRoute(2000);
  const asked = service.faults.calls('/maps/directions');
  planner.hear(
    readPlannerParams({ mapPicked: 'origin:1', originMapLat: `${lat}`, originMapLng: `${lng}` }),
  );
  actions.goToStep(2);
  await until(() => isQuoteValid(plan()));
  actions.goToStep(4);
  service.faults.next(`${CREATE}/preview`, {});
  service.faults.next(`${CREATE}/preview`, { delayMs: 900 });
  await actions.requestRide();
  expect(ride().ride).toMatchObject({ status: 'SEARCHING' });
  expect(service.faults.calls('/maps/directions')).toBe(asked + 1);
});

test('a doubt ends by itself as soon as the service says that there is no ride', async () => {
  const { planTrip, actions, plan, left, until } = await openPlanner(service);
  await planTrip();
  service.faults.next(CREATE, { status: 503 });
  await actions.requestRide();
  expect(plan()).toMatchObject({ isUnconfirmed: true });
  await waitFor(() => expect(plan().isUnconfirmed).toBe(false), { timeout: 8000 });
  expect(plan().message).toBe('No hay viaje activo. Puedes volver a buscar.');
  actions.returnToTravelMap();
  await until(() => left.includes('home'));
});

test('a private ride that was handed over in doubt is planned as soon as the doubt ends', async () => {
  const { planTrip, actions, planner, plan } = await openPlanner(service);
  await planTrip();
  service.faults.next(CREATE, { status: 503 });
  await actions.requestRide();
  planner.hear(readPlannerParams({ customPickupNonce: '1', customPickupRideMode: 'PRIVATE' }));
  expect(plan()).toMatchObject({ isUnconfirmed: true, rideType: 'SHARED' });
  await waitFor(() => expect(plan().rideType).toBe('PRIVATE'), { timeout: 8000 });
  expect(plan()).toMatchObject({ isUnconfirmed: false, destination: null, message: '' });
});

test('a private ride that was handed over is planned in front of a finished trip that nobody has closed', async () => {
  const { planner, live, plan, ride } = await openPlanner(service);
  const { world } = service;
  const last = createRide(world, 'cuenta-pasajera', sampleRide());
  live.adoptRide((await readActiveRide())!);
  matchRide(world, last, world.units.get('unidad-mixta')!);
  boardPassenger(world, last);
  completeRide(world, last);
  await live.actions.refresh();
  expect(ride().ride).toMatchObject({ status: 'COMPLETED' });
  planner.hear(readPlannerParams({ customPickupNonce: '1', customPickupRideMode: 'PRIVATE' }));
  expect(ride().ride).toBeNull();
  expect(plan()).toMatchObject({ rideType: 'PRIVATE', pickupChoice: 'AUTO_DETOUR' });
});

test('a wish that is handed over hides no search that a driver took while the phone had no line', async () => {
  const { planner, live, plan, ride } = await openPlanner(service);
  const { world } = service;
  const own = createRide(world, 'cuenta-pasajera', sampleRide());
  const searched = (await readActiveRide())!;
  live.adoptRide({ ...searched, expiresAt: new Date(0).toISOString() });
  planner.hear(readPlannerParams({ customPickupNonce: '1', customPickupRideMode: 'PRIVATE' }));
  expect(ride().ride).toBeNull();
  expect(plan()).toMatchObject({ rideType: 'PRIVATE' });
  matchRide(world, own, world.units.get('unidad-mixta')!);
  live.adoptRide((await readActiveRide())!);
  expect(ride().ride).toMatchObject({ status: 'MATCHED' });
  cancelRide(world, own, 'Prueba.');
  await live.actions.refresh();

  // Who has ridden instead begins the next plan without it, though the address still tells of it.
  const next = createRide(world, 'cuenta-pasajera', sampleRide());
  live.adoptRide((await readActiveRide())!);
  const late = readPlannerParams({ customPickupNonce: '2', customPickupRideMode: 'PRIVATE' });
  planner.hear(late);
  matchRide(world, next, world.units.get('unidad-mixta')!);
  boardPassenger(world, next);
  completeRide(world, next);
  await live.actions.refresh();
  live.actions.closeRide(next.id);
  planner.hear(late);
  expect(plan()).toMatchObject({ rideType: 'SHARED' });
});

test('a private ride that was handed over isn’t planned to a place that was chosen before, and comes late', async () => {
  const { planner, actions, plan } = await openPlanner(service);
  service.faults.next('/maps/geocode', { delayMs: 300 });
  const address = 'Plaza Bolívar';
  const late = actions.chooseSavedPlace({ id: 'recent', label: address, address, kind: 'RECENT' });
  planner.hear(readPlannerParams({ customPickupNonce: '1', customPickupRideMode: 'PRIVATE' }));
  await late;
  expect(plan()).toMatchObject({ rideType: 'PRIVATE', destination: null, isRouting: false });
});

test('a price that has moved since the press is shown and confirmed again', async () => {
  const { planTrip, actions, plan, ride } = await openPlanner(service);
  await planTrip();
  const quote = plan().quote!;
  const fare = { ...quote.fare!, totalUsd: quote.fare!.totalUsd - 0.01 };
  // The passenger has agreed to a cent less.
  const agreed = { ...quote, fare, quote: { ...quote.quote!, fare } };
  plan().quote = agreed;
  await actions.requestRide();
  expect(plan().message).toMatch(/^Actualizamos tu cotización a \$\d\.\d\d\. Revisa el desglose/);
  expect(ride().ride).toBeNull();
  await actions.requestRide();
  expect(ride().ride).toMatchObject({ status: 'SEARCHING' });
});

test('a price that comes late for other wishes takes the place of none', async () => {
  const { planTrip, actions, plan, until } = await openPlanner(service);
  await planTrip();
  actions.goToStep(2);
  service.faults.next(`${CREATE}/preview`, { delayMs: 1500 });
  const old = actions.retryQuote();
  actions.chooseSeats(2);
  await until(() => isQuoteValid(plan()));
  await old;
  expect(isQuoteValid(plan())).toBe(true);
});

test.each([
  ['first', 0],
  ['second', 1],
])('a short cut of the line costs one more press, not the way back: %s price', async (_, good) => {
  const { planTrip, actions, plan, ride } = await openPlanner(service);
  await planTrip();
  // No phone is measured twice at one point.
  await standAlong(1520);
  for (let index = 0; index < good; index += 1) service.faults.next(`${CREATE}/preview`, {});
  service.faults.next(`${CREATE}/preview`, { status: 503 });
  await actions.requestRide();
  expect(plan()).toMatchObject({ step: 4, message: expect.stringMatching(/./) });
  await actions.requestRide();
  expect(plan().message).toBe('');
  expect(ride().ride).toMatchObject({ status: 'SEARCHING' });
});

test('why a request failed stays on the screen, also when a price failed with the same words', async () => {
  const { planTrip, actions, plan, until } = await openPlanner(service);
  await planTrip();
  const PREVIEW = `${CREATE}/preview`;
  service.faults.next(PREVIEW, { status: 500 });
  // Where all of a request stands on one page, this is its step.
  actions.goToStep(2);
  await actions.retryQuote();
  const { message } = plan();
  expect(message).toMatch(/./);
  await actions.retryQuote();
  expect(plan().message).toBe('');

  service.faults.next(CREATE, { status: 500 });
  await actions.requestRide();
  expect(plan().message).toBe(message);
  // The price is asked for again by itself.
  const asked = service.faults.calls(PREVIEW);
  await until(() => service.faults.calls(PREVIEW) > asked && !plan().isQuoting);
  expect(plan().message).toBe(message);
});

test('that a request may have become a ride stays on the screen where its price is shown too', async () => {
  const { planTrip, actions, plan, until } = await openPlanner(service);
  await planTrip();
  actions.goToStep(2);
  await until(() => isQuoteValid(plan()) && !plan().isQuoting);
  service.faults.next(CREATE, { lostAnswer: true });
  service.faults.always(/ride-requests\/(active|viaje)/, { status: 503 });
  const pressed = actions.requestRide();
  await until(() => ridesOf().length > 0);
  service.faults.always(`${CREATE}/preview`, { status: 503 });
  await pressed;
  await pause(1500);
  expect(plan().message).toMatch(/^No podemos confirmar si tu solicitud llegó a Kelto\./);
  expect(isQuoteValid(plan())).toBe(true);
});

test('a price lost in a dead zone keeps its reason whatever is tapped, and comes with the line', async () => {
  const { planTrip, actions, plan, until } = await openPlanner(service);
  await planTrip();
  reachabilityControls.set(false);
  actions.goToStep(2);
  await until(() => plan().quoteFailure);
  actions.choosePayment('CASH');
  expect(plan()).toMatchObject({ message: '', quoteFailure: expect.stringMatching(/conectar/) });
  reachabilityControls.set(true);
  await until(() => isQuoteValid(plan()));
  expect(plan()).toMatchObject({ message: '', quoteFailure: '' });
});

test('who presses after the price has run out is led back, and told why', async () => {
  const { planTrip, actions, plan, until } = await openPlanner(service);
  await planTrip();
  await service.clock.advance(6 * 60_000);
  // Any answer tells the phone what time it is.
  await actions.retryQuote();
  plan().quote!.quote!.expiresAt = new Date(0).toISOString();
  await actions.requestRide();
  const told = {
    step: 2,
    message: 'La cotización venció o cambió. Vuelve a verificarla antes de confirmar.',
  };
  expect(plan()).toMatchObject(told);
  // Also once the new price is there, which comes by itself.
  await until(() => isQuoteValid(plan()));
  expect(plan()).toMatchObject(told);
});

test('who presses and pockets the phone gets their ride, though it finds no position there', async () => {
  const { planTrip, actions, ride } = await openPlanner(service);
  await planTrip('KELTO_BALANCE');
  await actions.locateOrigin();
  locationControls.setDelay(8000);
  const pressedAt = performance.now();
  const pressed = actions.requestRide();
  await new Promise((resolve) => setTimeout(resolve, 500));
  appStateControls.set('background');
  await pressed;
  expect(ride().ride).toMatchObject({ status: 'SEARCHING' });
  expect(performance.now() - pressedAt).toBeLessThan(8000);
});

test('who presses and pockets the phone, which falls asleep, gets no ride when it wakes', async () => {
  const { planTrip, actions, plan, ride } = await openPlanner(service);
  await planTrip('KELTO_BALANCE');
  // The phone sleeps while it still looks for its position.
  locationControls.setDelay(800);
  const pressed = actions.requestRide();
  await new Promise((resolve) => setTimeout(resolve, 500));
  const now = Date.now.bind(Date);
  const clock = jest.spyOn(Date, 'now').mockImplementation(() => now() + 20 * 60_000);
  const { world } = service;
  recordFix(world, world.units.get('unidad-mixta')!, alongRoute(600));
  await pressed;
  clock.mockRestore();
  expect(ride().ride).toBeNull();
  expect(plan()).toMatchObject({
    step: 2,
    message: expect.stringMatching(/^La cotización venció/),
  });
});

test('who accepts new terms on the second step gets the price without leaving it', async () => {
  const { planTrip, actions, plan, until } = await openPlanner(service);
  await planTrip();
  actions.goToStep(2);
  const { accounts } = service.world;
  accounts.update(accounts.get('cuenta-pasajera')!, { accepted: {} });
  await until(() => plan().termsAreAsked);
  const type = 'PASSENGER_TERMS';
  const { version, sha256 } = await api<LegalDocument>(`/legal/documents/${type}`);
  await actions.acceptTerms({ type, version, sha256, accepted: true });
  expect(plan().message).toMatch(/^Aceptación guardada\./);
  await until(() => isQuoteValid(plan()));
  expect(plan()).toMatchObject({ step: 2, message: expect.stringMatching(/^Aceptación guardada/) });
});

test('a cancelled ride stays cancelled, and the next one can be asked for at once', async () => {
  const { planTrip, actions, plan, ride, live, until } = await openPlanner(service);
  await planTrip('KELTO_BALANCE');
  service.faults.next(CREATE, { lostAnswer: true });
  await actions.requestRide();
  expect(plan().message).toMatch(/^Tu solicitud se registró/);
  const first = ride().ride!;
  service.faults.next(`${CREATE}/${first.id}`, { lostAnswer: true });
  await actions.cancelSearch();
  expect(ride()).toMatchObject({ ride: null, cancelling: false });
  expect(ride().message).toMatch(/^Tu dinero volvió al Saldo KELTO\./);
  expect(plan()).toMatchObject({ stage: 'READY', step: 3, message: '' });

  live.adoptRide(first);
  expect(ride().ride).toBeNull();
  actions.goToStep(2);
  await until(() => isQuoteValid(plan()));
  expect(ride().message).toMatch(/^Tu dinero volvió al Saldo KELTO\./);
  await actions.requestRide();
  expect(ride().ride?.id).not.toBe(first.id);
  expect(ridesOf()).toHaveLength(1);
});

test('a seat asked for before the phone knew that the last ride had ended is for the new place', async () => {
  const { planTrip, actions, plan, ride, planner, until } = await openPlanner(service);
  await planTrip();
  await actions.requestRide();
  const { world } = service;
  const own = world.rides.get(ride().ride!.id)!;
  const [journey] = world.journeys.all().filter(({ unitId }) => unitId === 'unidad-mixta');
  matchRide(world, own, world.units.get('unidad-mixta')!, journey!.id);
  await until(() => ride().ride?.status === 'MATCHED');

  cancelRide(world, own, 'Prueba.');
  const [here, there] = [alongRoute(1500), alongRoute(3000)];
  planner.hear(
    readPlannerParams({
      quickNonce: '1',
      quickUnitId: 'unidad-mixta',
      quickJourneyId: journey!.id,
      quickTargetZoneId: ZONE_ID,
      quickArrivalMode: 'DIRECT',
      quickSeats: '2',
      originMapLat: String(here.lat),
      originMapLng: String(here.lng),
      destinationMapLat: String(there.lat),
      destinationMapLng: String(there.lng),
    }),
  );
  expect(ride().ride).not.toBeNull();
  await until(() => ride().ride === null && isQuoteValid(plan()));
  const { lat: latitude, lng: longitude } = there;
  expect(plan()).toMatchObject({ destination: { latitude, longitude }, partySize: 2 });
  expect(ride().message).toMatch(/^Viaje cancelado/);
});

test.each([
  ['finished', true],
  ['cancelled', false],
])(
  'the seats of a ride of another screen are no wish for the next plan: %s',
  async (_, isRidden) => {
    const { live, ride, openBehind } = await openPlanner(service);
    const behind = openBehind();
    const { world } = service;
    const own = createRide(world, 'cuenta-pasajera', sampleRide({ partySize: 3 }));
    live.adoptRide((await readActiveRide())!);
    expect(behind().partySize).toBe(3);
    if (isRidden) {
      matchRide(world, own, world.units.get('unidad-mixta')!);
      boardPassenger(world, own);
      completeRide(world, own);
    } else cancelRide(world, own, 'Prueba.');
    await live.actions.refresh();
    if (isRidden) live.actions.closeRide(own.id);
    expect(ride().ride).toBeNull();
    expect(behind()).toMatchObject({ partySize: 1, destination: null });
  },
);

test('a search that is over before its answer comes ends, and says why', async () => {
  const { planTrip, actions, plan, live } = await openPlanner(service);
  await planTrip();
  const own = createRide(service.world, 'cuenta-pasajera', sampleRide());
  const searching = (await readActiveRide())!;
  cancelRide(service.world, own, 'Prueba.');
  live.adoptRide({ ...searching, status: 'CANCELLED' });
  const body = JSON.stringify({ ok: true, data: searching });
  service.faults.next(CREATE, { status: 200, body });
  await actions.requestRide();
  expect(plan()).toMatchObject({
    stage: 'READY',
    message: 'Viaje cancelado. Puedes solicitar otro KELTO.',
  });
});

test.each([
  ['the next plan', false],
  ['the next ride', true],
])('a ride of another screen that has ended leaves %s alone on a slow line', async (_, isAsked) => {
  const { planTrip, actions, plan, ride, live, until } = await openPlanner(service);
  const DIRECTIONS = '/maps/directions';
  const asked = service.faults.calls(DIRECTIONS);
  const former = createRide(service.world, 'cuenta-pasajera', sampleRide());
  live.adoptRide((await readActiveRide())!);
  // The app asks for the way on foot to the former ride's meeting point.
  await until(() => service.faults.calls(DIRECTIONS) > asked);
  service.faults.next(DIRECTIONS, { delayMs: 1500, status: 503 });
  cancelRide(service.world, former, 'Prueba.');
  await live.actions.refresh();
  expect(ride().message).toMatch(/^Viaje cancelado/);
  await until(() => service.faults.calls(DIRECTIONS) > asked + 1);
  await planTrip();
  if (isAsked) await actions.requestRide();
  await new Promise((resolve) => setTimeout(resolve, 1800));
  expect(plan()).toMatchObject({ step: 4, message: '', destination: { label: 'Trabajo' } });
  expect(ride()).toMatchObject({ message: '', ride: isAsked ? { status: 'SEARCHING' } : null });
});
