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
import { isPlaceName } from '@/domain/placeLabels';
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

/** What the map passes for a vehicle that was chosen on it. */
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

test('going back while the price is checked, and forward again, requests no ride', async () => {
  const { planTrip, actions, plan } = await openPlanner(service);
  await planTrip('KELTO_BALANCE');
  // By now, the ride costs more than the passenger sees.
  Object.assign(plan().quote!.fare!, { totalUsd: 0.1 });
  service.faults.next(`${CREATE}/preview`, { delayMs: 300 });
  const pressed = actions.requestRide();
  actions.backPlanner();
  actions.advancePlanner();
  expect(plan()).toMatchObject({ step: 4, message: '', isQuoting: false });
  await pressed;
  expect(fareFigures(plan()).total).toBe(0.1);
  await actions.requestRide();
  expect(plan().message).toMatch(/^Actualizamos tu cotización a \$0\.75\./);
  expect(ridesOf()).toHaveLength(0);
  await actions.requestRide();
  expect(ridesOf()).toHaveLength(1);
});

test('the driver comes to the pickup chosen on the map, wherever the phone is by then', async () => {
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

test('a pickup whose name didn’t arrive in time gets it later, and keeps it', async () => {
  const { actions, plan } = await openPlanner(service);
  await actions.locateOrigin();
  await standAlong(3000);
  service.faults.next('/maps/reverse', { status: 503 });
  await actions.locateOrigin();
  const name = plan().originLabel;
  expect(isPlaceName(name)).toBe(true);

  service.faults.always('/maps/reverse', { status: 503 });
  await actions.locateOrigin();
  expect(plan().originLabel).toBe(name);
});

describe('a passenger who is too far from the trayecto for the next vehicle', () => {
  const { lat, lng } = alongRoute(1500);
  const home = { latitude: lat, longitude: lng + 0.0018 };
  const TOO_FAR =
    /^El próximo Kelto pasa en 1 min y tú necesitas [34] a pie\. Acércate a .+ \(T-01\)/;
  const comesCloser = (meters: number) =>
    recordFix(service.world, service.world.units.get('unidad-mixta')!, alongRoute(meters));

  /** Plans a trip from home, while the vehicle is still far enough away. Then it comes closer. */
  async function planAtHome() {
    const planner = await openPlanner(service);
    await locationControls.moveTo(home);
    await planner.actions.locateOrigin();
    comesCloser(100);
    await planner.planTrip('CASH');
    comesCloser(1200);
    return planner;
  }

  test.each([
    ['the last button', 4],
    ['the button to ask for the price again', 2],
  ] as const)('walks there and presses %s, and everything else stays', async (_, step) => {
    const { actions, plan } = await planAtHome();
    actions.goToStep(step);
    const press = step === 4 ? actions.requestRide : actions.retryQuote;
    // Even a phone that doesn't move gets slightly different positions.
    for (const moved of [0.0002, 0.0004]) {
      await locationControls.moveTo({ latitude: lat, longitude: home.longitude + moved });
      await press();
      expect(plan().message).toMatch(TOO_FAR);
      expect(ridesOf()).toEqual([]);
    }

    await standAlong(1500);
    await press();
    expect(plan()).toMatchObject({ message: '', paymentMethod: 'CASH' });
    if (step === 4) expect(ridesOf()).toMatchObject([{ origin: { lat, lng } }]);
    else expect(isQuoteValid(plan())).toBe(true);
  });

  test('is sent back if the price expires on the way, and told why', async () => {
    const { actions, plan } = await planAtHome();
    plan().quote!.quote!.expiresAt = new Date(0).toISOString();
    await standAlong(1500);
    await actions.requestRide();
    expect(plan()).toMatchObject({
      step: 2,
      message: expect.stringMatching(/^La cotización venció/),
    });
    expect(isQuoteValid(plan())).toBe(true);
  });

  test('can ask again after switching the location off and on', async () => {
    const { actions, plan } = await planAtHome();
    actions.goToStep(2);
    locationControls.setServicesEnabled(false);
    await actions.retryQuote();
    expect(plan()).toMatchObject({ isQuoting: false, message: expect.stringMatching(TOO_FAR) });
    locationControls.setServicesEnabled(true);
    await standAlong(1500);
    await actions.retryQuote();
    expect(isQuoteValid(plan())).toBe(true);
  });

  test('is told to change the pickup if it was chosen on the map', async () => {
    const { planTrip, planner, actions, plan, until } = await openPlanner(service);
    const picked = { originMapLat: `${home.latitude}`, originMapLng: `${home.longitude}` };
    planner.hear(readPlannerParams({ mapPicked: 'origin:1', ...picked }));
    await until(() => plan().originIsPinned);
    comesCloser(100);
    await planTrip();
    comesCloser(1200);
    await actions.requestRide();
    expect(plan().message).toMatch(/cambia también la salida que elegiste en el mapa\.$/);
    expect(isQuoteValid(plan())).toBe(true);
  });
});

test.each([
  ['and a free drop-off', '1'],
  ['and a destination', '0'],
])(
  'after moving, a passenger with a chosen vehicle %s confirms the new meeting point',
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

test('if another trayecto is better by now, the passenger confirms its meeting point', async () => {
  const { planTrip, actions, plan } = await openPlanner(service);
  await planTrip();
  const shown = plan().quote!;
  Object.assign(shown, { pickupMeetingLat: shown.pickupMeetingLat! + 0.001 });
  Object.assign(shown.compatibleRoute!, { id: 'trayecto-t-02' });
  // It has another price, too. That message alone wouldn't lead back to the map.
  Object.assign(shown.fare!, { totalUsd: 0.1 });
  await actions.requestRide();
  expect(plan()).toMatchObject({
    step: 2,
    message: expect.stringMatching(/^El punto de recogida cambió\./),
  });
  expect(ridesOf()).toEqual([]);
  await actions.requestRide();
  expect(ridesOf()).toHaveLength(1);
});

test('a new meeting point is still confirmed after the first attempt has failed', async () => {
  const { planTrip, actions, plan } = await openPlanner(service);
  await planTrip();
  const shown = plan().quote!;
  Object.assign(shown, { pickupMeetingLat: shown.pickupMeetingLat! + 0.001 });
  Object.assign(shown.compatibleRoute!, { id: 'trayecto-t-02' });
  service.faults.next('/client/ride-requests/preview', {});
  service.faults.next('/client/ride-requests/preview', { status: 503, message: 'Ahora no.' });
  await actions.requestRide();
  expect(plan().message).toBe('Ahora no.');
  await actions.requestRide();
  expect(plan().message).toMatch(/^El punto de recogida cambió\./);
  expect(ridesOf()).toEqual([]);
});

test.each([
  [4, 50, true],
  [4, 80, false],
  [1, 4, true],
  [1, 30, false],
] as const)(
  'on step %i, a position %i m further on keeps the price valid: %s',
  async (step, meters, isSame) => {
    const { planTrip, actions, plan } = await openPlanner(service);
    await planTrip();
    actions.goToStep(step);
    await standAlong(1500 + meters);
    // The planner does this whenever its screen comes to the front.
    await actions.locateOrigin();
    expect(isQuoteValid(plan())).toBe(isSame);
  },
);

test('a ride from another screen shows no messages about an earlier plan', async () => {
  const { planTrip, actions, plan, ride, until } = await openPlanner(service);
  await planTrip();
  actions.goToStep(1);
  createRide(service.world, 'cuenta-pasajera', sampleRide());
  await until(() => ride().ride);
  // No trayecto passes there.
  await locationControls.moveTo({ latitude: 9.9, longitude: -63.4 });
  await actions.locateOrigin();
  await new Promise((resolve) => setTimeout(resolve, 1000));
  expect(plan().message).toBe('');
});

test('a free ride needs no balance, and a passenger who has already used it isn’t charged unasked', async () => {
  const { planTrip, planner, actions, plan, ride } = await openPlanner(service);
  const { accounts, ledger } = service.world;
  ledger.move('fee/all', WALLET, 'kelto', ledger.balance(WALLET));
  planner.know({ balanceUsd: 0, hasFreeRide: true });
  await planTrip('KELTO_BALANCE');
  expect(fareFigures(plan())).toMatchObject({ totalText: 'Gratis', paymentIssue: null });
  await actions.requestRide();
  expect(plan().message).toMatch(/^Tu viaje gratis ya se usó\./);
  expect(ridesOf()).toEqual([]);

  // Somebody whom the passenger has invited makes their first trip. That earns the passenger a free
  // ride.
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

test('while it isn’t known what became of a request, no other one is sent', async () => {
  const { planner, planTrip, actions, plan, ride } = await openPlanner(service);
  const { lat, lng } = alongRoute(2000);
  planner.hear(
    readPlannerParams({ mapPicked: 'origin 1', originMapLat: `${lat}`, originMapLng: `${lng}` }),
  );
  await planTrip();
  const before = service.faults.calls(CREATE);
  service.faults.next(CREATE, { lostAnswer: true });
  // The phone can't learn about the ride, neither by asking nor through live updates.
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
  // If the passenger has to request again, the pickup is still the one that they chose.
  expect(plan().originIsPinned).toBe(true);
});

describe('on a slow connection', () => {
  const PREVIEW = `${CREATE}/preview`;

  test.each([
    ['another payment method', { paymentMethod: 'KELTO_BALANCE' }],
    ['a step back', { step: 3 }],
    ['more seats', { partySize: 2 }],
  ] as const)(
    'a request isn’t sent if the wishes change after the press: %s',
    async (_, change) => {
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
    },
  );

  test('a passenger who requests a free ride isn’t charged if it turns out to be used already', async () => {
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

  test('a search given up before its request is sent creates no ride, but the next one does', async () => {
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
    [', even if its answer is lost', true],
  ])(
    'a ride whose search is given up during the request is cancelled and refunded%s',
    async (_, isLost) => {
      const planner = await openPlanner(service);
      const { pressed } = await giveUpOnItsWay(planner, isLost);
      await pressed;
      expect(planner.ride()).toMatchObject({
        ride: null,
        message: expect.stringMatching(/^Tu dinero volvió/),
      });
      // A message of the plan would hide the one about the refund.
      expect(planner.plan().message).toBe('');
      expect(ridesOf()).toHaveLength(0);
    },
  );

  test('a trip planned after giving up a search stays when the old ride arrives late', async () => {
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

  test('after the screen is closed, cancelling a given-up ride is tried again if it fails', async () => {
    const planner = await openPlanner(service);
    const { pressed } = await giveUpOnItsWay(planner);
    planner.close();
    service.faults.always(/ride-requests\/viaje/, { status: 503 });
    await pressed;
    expect(ridesOf()).toHaveLength(1);
    service.faults.clear();
    await waitFor(() => expect(ridesOf()).toHaveLength(0), { timeout: 8000 });
  });

  test('a passenger who gives up a request for a vehicle can choose another before the answer comes', async () => {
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
    'a ride from another screen isn’t cancelled with a given-up search whose request was %s',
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

  /** Gives up a search after its request was sent, while nobody can tell what became of it. */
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
    [', after the screen was closed', true],
  ])('a given-up ride is cancelled even if it is only found later%s', async (_, isLeft) => {
    const { actions, plan, close, pressed, ride } = await giveUpUnheard();
    if (isLeft) close();
    await pressed;
    expect(plan().isUnconfirmed).toBe(true);
    expect(ridesOf()).toHaveLength(1);
    // The passenger looks at their plan again, and must not be moved to another step.
    actions.goToStep(1);
    service.faults.clear();
    await waitFor(() => expect(ridesOf()).toHaveLength(0), { timeout: 8000 });
    await waitFor(() => expect(ride().ride).toBeNull());
    expect(plan().step).toBe(1);
  });

  test('a passenger who requests again and gets the given-up ride isn’t left waiting when it ends', async () => {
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

  test('if a request for another trip returns the given-up ride, cancelling that keeps the new plan', async () => {
    const { actions, plan, ride, pressed, until } = await giveUpUnheard();
    await pressed;
    const { lat, lng } = alongRoute(3000);
    const home = { id: 'casa', label: 'Casa', address: 'Calle 5', kind: 'HOME', lat, lng } as const;
    await actions.chooseSavedPlace(home);
    actions.chooseSeats(2);
    actions.choosePayment('CASH');
    actions.goToStep(2);
    // While it isn't known whether there is a ride, no price is requested automatically.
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

  test('a request continues when a given-up ride arrives and ends meanwhile', async () => {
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

test('a route that arrives late doesn’t end a request', async () => {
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

test('a lost request is settled as soon as the service says that there is no ride', async () => {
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

test('a private ride passed while a request is unconfirmed is planned once that is settled', async () => {
  const { planTrip, actions, planner, plan } = await openPlanner(service);
  await planTrip();
  service.faults.next(CREATE, { status: 503 });
  await actions.requestRide();
  planner.hear(readPlannerParams({ customPickupNonce: '1', customPickupRideMode: 'PRIVATE' }));
  expect(plan()).toMatchObject({ isUnconfirmed: true, rideType: 'SHARED' });
  await waitFor(() => expect(plan().rideType).toBe('PRIVATE'), { timeout: 8000 });
  expect(plan()).toMatchObject({ isUnconfirmed: false, destination: null, message: '' });
});

test('a private ride from another screen is planned even if the last trip hasn’t been closed', async () => {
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

test('new wishes don’t hide a search that a driver accepted while the phone was offline', async () => {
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

  // After a trip, the next plan starts without such wishes, although they are still in the address.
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

test('a private ride from another screen ignores a destination that is still being looked up', async () => {
  const { planner, actions, plan } = await openPlanner(service);
  service.faults.next('/maps/geocode', { delayMs: 300 });
  const address = 'Plaza Bolívar';
  const late = actions.chooseSavedPlace({ id: 'recent', label: address, address, kind: 'RECENT' });
  planner.hear(readPlannerParams({ customPickupNonce: '1', customPickupRideMode: 'PRIVATE' }));
  await late;
  expect(plan()).toMatchObject({ rideType: 'PRIVATE', destination: null, isRouting: false });
});

test.each([
  ['dollars', 'USD_CASH', 'totalUsd'],
  ['bolívares', 'CASH', 'totalVes'],
] as const)('a price in %s that has changed must be confirmed again', async (_, method, total) => {
  const { planTrip, actions, plan, ride } = await openPlanner(service);
  await planTrip(method);
  const quote = plan().quote!;
  const fare = { ...quote.fare!, [total]: quote.fare![total] - 0.01 };
  // The passenger has agreed to a cent less.
  const agreed = { ...quote, fare, quote: { ...quote.quote!, fare } };
  plan().quote = agreed;
  await actions.requestRide();
  expect(plan().message).toMatch(/^Actualizamos tu cotización a .*\d\d\. Revisa el desglose/);
  expect(ride().ride).toBeNull();
  await actions.requestRide();
  expect(ride().ride).toMatchObject({ status: 'SEARCHING' });
});

test('late answers about earlier wishes, good or bad, don’t replace the current price', async () => {
  const { planTrip, actions, plan, until } = await openPlanner(service);
  await planTrip();
  actions.goToStep(2);
  service.faults.next(`${CREATE}/preview`, { delayMs: 1500 });
  service.faults.next(`${CREATE}/preview`, { delayMs: 1500, status: 503 });
  const old = Promise.all([actions.retryQuote(), actions.retryQuote()]);
  actions.chooseSeats(2);
  await until(() => isQuoteValid(plan()));
  await old;
  expect(isQuoteValid(plan())).toBe(true);
});

test.each([
  ['first', 0],
  ['second', 1],
])(
  'if the %s request for a price fails, the passenger only has to press again',
  async (_, good) => {
    const { planTrip, actions, plan, ride } = await openPlanner(service);
    await planTrip();
    // Even a phone that doesn't move gets slightly different positions.
    await standAlong(1520);
    for (let index = 0; index < good; index += 1) service.faults.next(`${CREATE}/preview`, {});
    service.faults.next(`${CREATE}/preview`, { status: 503 });
    await actions.requestRide();
    expect(plan()).toMatchObject({ step: 4, message: expect.stringMatching(/./) });
    await actions.requestRide();
    expect(plan().message).toBe('');
    expect(ride().ride).toMatchObject({ status: 'SEARCHING' });
  },
);

test('the reason for a failed request stays, even if a price failed with the same words before', async () => {
  const { planTrip, actions, plan, until } = await openPlanner(service);
  await planTrip();
  const PREVIEW = `${CREATE}/preview`;
  service.faults.next(PREVIEW, { status: 500 });
  // If the whole request is on one page, this is its step.
  actions.goToStep(2);
  await actions.retryQuote();
  const { message } = plan();
  expect(message).toMatch(/./);
  await actions.retryQuote();
  expect(plan().message).toBe('');

  service.faults.next(CREATE, { status: 500 });
  await actions.requestRide();
  expect(plan().message).toBe(message);
  // The price is requested again automatically.
  const asked = service.faults.calls(PREVIEW);
  await until(() => service.faults.calls(PREVIEW) > asked && !plan().isQuoting);
  expect(plan().message).toBe(message);
});

test('a refusal is forgotten when the passenger leaves to pay, but not a request without an answer', async () => {
  const { planner, planTrip, actions, plan } = await openPlanner(service);
  await planTrip();
  service.faults.next(CREATE, { status: 409, message: 'Tienes viajes por pagar.' });
  const leave = planner.focus();
  await actions.requestRide();
  expect(plan().message).toBe('Tienes viajes por pagar.');
  leave();
  expect(plan()).toMatchObject({ message: '', step: 4 });

  planner.know({ balanceUsd: 0, hasFreeRide: false });
  actions.choosePayment('KELTO_BALANCE');
  actions.goToStep(3);
  const leaveToRecharge = planner.focus();
  actions.advancePlanner();
  expect(plan().message).toMatch(/^Tu Saldo Kelto no alcanza/);
  leaveToRecharge();
  expect(plan()).toMatchObject({ message: '', step: 3 });

  actions.choosePayment('CASH');
  actions.advancePlanner();
  service.faults.always(/ride-requests(\/active)?$/, { status: 503 });
  const leaveInDoubt = planner.focus();
  await actions.requestRide();
  const { message } = plan();
  expect(message).toMatch(/^No podemos confirmar/);
  leaveInDoubt();
  expect(plan().message).toBe(message);
});

test('a failed price request doesn’t hide that a request may have become a ride', async () => {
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

test('the reason for a missing price stays until the connection returns and brings the price', async () => {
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

test('a passenger who presses after the price has expired is sent back, and told why', async () => {
  const { planTrip, actions, plan, until } = await openPlanner(service);
  await planTrip();
  await service.clock.advance(6 * 60_000);
  // Every answer tells the app the service's time.
  await actions.retryQuote();
  plan().quote!.quote!.expiresAt = new Date(0).toISOString();
  await actions.requestRide();
  const told = {
    step: 2,
    message: 'La cotización venció o cambió. Vuelve a verificarla antes de confirmar.',
  };
  expect(plan()).toMatchObject(told);
  // This stays so when the new price arrives, which is requested automatically.
  await until(() => isQuoteValid(plan()));
  expect(plan()).toMatchObject(told);
});

test('a passenger who pockets the phone after the press gets a ride, even without a new position', async () => {
  const { planTrip, actions, ride } = await openPlanner(service);
  await planTrip('KELTO_BALANCE');
  await actions.locateOrigin();
  // Planning the trip has taken a while since the last position.
  const now = Date.now.bind(Date);
  const clock = jest.spyOn(Date, 'now').mockImplementation(() => now() + 100_000);
  locationControls.setDelay(8000);
  const pressedAt = performance.now();
  const pressed = actions.requestRide();
  await new Promise((resolve) => setTimeout(resolve, 500));
  appStateControls.set('background');
  await pressed;
  clock.mockRestore();
  expect(ride().ride).toMatchObject({ status: 'SEARCHING' });
  expect(performance.now() - pressedAt).toBeLessThan(8000);
});

test('a phone that falls asleep after the press requests no ride when it wakes up', async () => {
  const { planTrip, actions, plan, ride } = await openPlanner(service);
  await planTrip('KELTO_BALANCE');
  // The phone falls asleep while it is still looking for its position.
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

test('a passenger who accepts new terms on the second step gets the price without leaving it', async () => {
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

test('a cancelled ride stays cancelled, and the next one can be requested at once', async () => {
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

test('a seat requested before the phone knows that the last ride has ended is for the new place', async () => {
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
])('the next plan doesn’t copy the seats of a %s ride from another screen', async (_, isRidden) => {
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
});

test('a search that has ended before its answer arrives stops, and says why', async () => {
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
])(
  'on a slow connection, the end of a ride from another screen doesn’t change %s',
  async (_, isAsked) => {
    const { planTrip, actions, plan, ride, live, until } = await openPlanner(service);
    const DIRECTIONS = '/maps/directions';
    const asked = service.faults.calls(DIRECTIONS);
    const former = createRide(service.world, 'cuenta-pasajera', sampleRide());
    live.adoptRide((await readActiveRide())!);
    // The app requests the walking route to the former ride's meeting point.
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
  },
);
