import { waitFor } from '@testing-library/react-native';

import {
  boardPassenger,
  cancelRide,
  completeRide,
  createRide,
  endSearch,
  matchRide,
} from '@/backend/rides/rides';
import { sampleRide } from '@/backend/seeds/sampleRide';
import { appStateControls } from '@/device/app-state/index.simulated';
import { reachabilityControls } from '@/device/reachability/index.simulated';
import { openPlanner, standAlong } from '@/testing/passengerPlan';
import { serviceInTests } from '@/testing/serviceInTests';
import { alongRoute } from '@/testing/workingUnit';

import { readActiveRide } from '../activeRide';
import { routeFigures } from '../directions';
import { readPlannerParams } from './params';
import { isQuoteValid } from './quoteFigures';
import { isSamePlace } from './suggestions';
import { isWayMissing } from './way';

const service = serviceInTests();
// Do this even after a failure. Otherwise, the second attempt would move the clock once more.
afterEach(() => jest.restoreAllMocks());
const { lat, lng } = alongRoute(4000);
const WORK = {
  id: 'trabajo',
  label: 'Trabajo',
  address: 'Avenida Bella Vista',
  kind: 'WORK',
} as const;
const HOSPITAL = { placeId: 'recent', description: 'Hospital Central', mainText: 'Hospital' };

test('the answer for an earlier destination never replaces a later choice', async () => {
  const { actions, plan } = await openPlanner(service);
  service.faults.next('/maps/geocode', { delayMs: 400 });
  const earlier = actions.chooseSuggestion(HOSPITAL);
  await actions.chooseSavedPlace({ ...WORK, lat, lng });
  expect(plan()).toMatchObject({ stage: 'READY', destination: { label: 'Trabajo' } });
  await earlier;
  expect(plan()).toMatchObject({ query: 'Trabajo', destination: { label: 'Trabajo' } });
});

test('a recent destination has the name of its place, not of the shortcut', async () => {
  const { actions, plan } = await openPlanner(service);
  const address = 'Boquerón, Maturín';
  const recent = { id: 'recent', label: 'Reciente', address, kind: 'RECENT' } as const;
  await actions.chooseSavedPlace(recent);
  expect(plan()).toMatchObject({ query: address, destination: { label: address } });
  await actions.chooseSavedPlace({ ...recent, lat, lng });
  const there = { label: address, latitude: lat, longitude: lng };
  expect(plan()).toMatchObject({ query: address, destination: there });
});

test('two places with the same address are the same only if they are close to each other', () => {
  const home = { address: 'Boquerón, Maturín', lat, lng };
  expect(isSamePlace(home, { ...home, lat: lat + 0.0002 })).toBe(true);
  expect(isSamePlace(home, { ...home, lat: lat + 0.001 })).toBe(false);
  expect(isSamePlace(home, { address: 'boquerón, maturín' })).toBe(true);
});

test('a destination that is cleared while it is being looked up stays cleared', async () => {
  const { actions, plan } = await openPlanner(service);
  service.faults.next('/maps/directions', { delayMs: 300 });
  const choice = actions.chooseSavedPlace({ ...WORK, lat, lng });
  actions.clearDestination();
  await choice;
  expect(plan()).toMatchObject({
    destination: null,
    stage: 'PLANNING',
    isRouting: false,
    isQuoting: false,
    quote: null,
    message: '',
  });
});

test('typing again discards a destination that is still being looked up', async () => {
  const { actions, plan } = await openPlanner(service);
  service.faults.next('/maps/geocode', { delayMs: 300 });
  const choice = actions.chooseSuggestion(HOSPITAL);
  actions.typeDestination('Merc');
  await choice;
  expect(plan()).toMatchObject({ query: 'Merc', destination: null, isRouting: false });
});

test('the name typed for a saved place is never used for another one', async () => {
  const { planner, actions, plan } = await openPlanner(service);
  await actions.chooseSavedPlace({ ...WORK, lat, lng });
  actions.toggleSaveForm();
  actions.nameSavedPlace('Oficina');
  const saving = actions.saveSelectedPlace();
  const place = { destinationMapLat: String(lat + 0.01), destinationMapLng: String(lng) };
  planner.hear(
    readPlannerParams({ ...place, mapPicked: 'destination 1', destinationMapLabel: 'Mercado' }),
  );
  expect(plan()).toMatchObject({ destination: { label: 'Mercado' }, saveFormIsOpen: false });
  actions.toggleSaveForm();
  await saving;
  expect(plan()).toMatchObject({ saveFormIsOpen: true, saveName: 'Mercado' });
});

describe('a destination chosen on the map', () => {
  const here = alongRoute(1500);
  const pick = (end: 'origin' | 'destination', at: number) =>
    readPlannerParams({
      mapPicked: `${end} ${at}`,
      originMapLat: String(here.lat),
      originMapLng: String(here.lng),
      destinationMapLat: String(lat),
      destinationMapLng: String(lng),
      destinationMapLabel: 'Trabajo',
    });

  test('leaves the pickup at the phone’s position, and can be chosen again', async () => {
    const { planner, actions, plan, until } = await openPlanner(service);
    planner.hear(pick('destination', 1));
    await until(() => plan().stage === 'READY');
    expect(plan()).toMatchObject({ originIsPinned: false, destination: { label: 'Trabajo' } });
    const { route } = plan();

    await standAlong(3000);
    await actions.locateOrigin();
    await until(() => plan().route !== route);
    expect(routeFigures(plan().route).meters).toBeLessThan(routeFigures(route).meters);

    actions.clearDestination();
    service.faults.next('/maps/directions', { delayMs: 200 });
    planner.hear(pick('destination', 2));
    // The phone finds another position while the route is still loading.
    await standAlong(1500);
    await actions.locateOrigin();
    await until(() => plan().stage === 'READY');
    await until(() => routeFigures(plan().route).meters === routeFigures(route).meters);
    planner.hear(pick('origin', 3));
    expect(plan()).toMatchObject({ originIsPinned: true, destination: { label: 'Trabajo' } });
  });

  test('gets its route when the connection is back, if the first requests failed', async () => {
    const { planner, actions, plan, until } = await openPlanner(service);
    service.faults.always('/maps/directions', { status: 503 });
    planner.hear(pick('destination', 1));
    await until(() => isWayMissing(plan()));
    await actions.retryRoute();
    expect(isWayMissing(plan())).toBe(true);
    service.faults.clear();
    reachabilityControls.set(false);
    reachabilityControls.set(true);
    await until(() => plan().stage === 'READY');
    expect(plan()).toMatchObject({ message: '', step: 1 });
  });

  test('can be tried again if the price from another pickup on the map fails, too', async () => {
    const { planner, actions, plan, until } = await openPlanner(service);
    service.faults.next('/maps/directions', { status: 503 });
    planner.hear(pick('destination', 1));
    await until(() => isWayMissing(plan()));
    service.faults.next('/client/ride-requests/preview', { status: 503, message: 'Ahora no.' });
    planner.hear(pick('origin', 2));
    await until(() => plan().message === 'Ahora no.');
    expect(isWayMissing(plan())).toBe(true);
    await actions.retryRoute();
    expect(plan()).toMatchObject({ stage: 'READY', message: '' });

    // A late failure says nothing about the next destination.
    service.faults.next('/maps/directions', { status: 503, delayMs: 400 });
    planner.hear(pick('origin', 3));
    await actions.chooseSavedPlace({ ...WORK, lat, lng });
    await new Promise((resolve) => setTimeout(resolve, 500));
    expect(plan()).toMatchObject({ stage: 'READY', message: '' });
  });
});

test('a late route from an earlier pickup replaces neither the current route nor its price', async () => {
  const { planner, actions, plan, planTrip, until } = await openPlanner(service);
  await planTrip();
  const pick = (meters: number) => {
    const { lat: originMapLat, lng: originMapLng } = alongRoute(meters);
    const point = { originMapLat: `${originMapLat}`, originMapLng: `${originMapLng}` };
    planner.hear(readPlannerParams({ mapPicked: `origin ${meters}`, ...point }));
  };
  service.faults.next('/maps/directions', { delayMs: 900 });
  pick(3000);
  pick(1000);
  actions.goToStep(2);
  await until(() => isQuoteValid(plan()));
  const { route } = plan();
  await new Promise((resolve) => setTimeout(resolve, 1200));
  expect(plan().route).toBe(route);
  expect(isQuoteValid(plan())).toBe(true);
});

test.each([
  ['route', '/maps/directions'],
  ['price', '/client/ride-requests/preview'],
])('a late failure of the %s from an earlier pickup leaves the current trip', async (_, path) => {
  const { planner, actions, plan, until } = await openPlanner(service);
  service.faults.next(path, { status: 503, delayMs: 10_000 });
  const before = service.faults.calls(path);
  const choice = actions.chooseSavedPlace({ ...WORK, lat, lng });
  await until(() => service.faults.calls(path) > before);
  const pickup = alongRoute(3000);
  const point = { originMapLat: `${pickup.lat}`, originMapLng: `${pickup.lng}` };
  planner.hear(readPlannerParams({ mapPicked: 'origin 1', ...point }));
  await until(() => isQuoteValid(plan()) && !plan().isRouting);
  const { route } = plan();
  await service.clock.advance(10_000);
  await choice;
  expect(plan()).toMatchObject({ stage: 'READY', route, message: '' });
  expect(isQuoteValid(plan())).toBe(true);
});

test('after a trip, the next one starts where the passenger is, not at the last pickup on the map', async () => {
  const { planner, plan, live, ride } = await openPlanner(service);
  const { world } = service;
  const pickup = alongRoute(1500);
  const [originMapLat, originMapLng] = [String(pickup.lat), String(pickup.lng)];
  planner.hear(readPlannerParams({ mapPicked: 'origin 1', originMapLat, originMapLng }));
  expect(plan().originIsPinned).toBe(true);
  const own = createRide(world, 'cuenta-pasajera', sampleRide());
  live.adoptRide((await readActiveRide())!);
  matchRide(world, own, world.units.get('unidad-mixta')!);
  boardPassenger(world, own);
  completeRide(world, own);
  await live.actions.refresh();
  live.actions.closeRide(own.id);
  expect(ride().ride).toBeNull();
  expect(plan().originIsPinned).toBe(false);
});

test('the pickup moves with a passenger who comes back later, unless the price is still valid', async () => {
  const { planTrip, actions, plan, until } = await openPlanner(service);
  const goTo = async (meters: number) => {
    appStateControls.set('background');
    await standAlong(meters);
    appStateControls.set('active');
  };
  const isAt = (meters: number) => plan().origin.latitude === alongRoute(meters).lat;
  await planTrip();
  await goTo(1600);
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(isAt(1500) && isQuoteValid(plan())).toBe(true);

  actions.clearDestination();
  await goTo(3000);
  await until(() => isAt(3000));
});

test('a saved place tapped on another screen replaces the destination, except during a ride', async () => {
  const { planTrip, planner, actions, plan } = await openPlanner(service);
  const tap = () => planner.hear(readPlannerParams({ q: 'Avenida Juncal' }));
  await planTrip();
  tap();
  expect(plan()).toMatchObject({ destination: null, query: 'Avenida Juncal', step: 1 });
  await planTrip();
  await actions.requestRide();
  tap();
  expect(plan().destination).toMatchObject({ label: 'Trabajo' });
});

test('the next day starts with a new plan, and without messages from the day before', async () => {
  const { planner, plan, live, ride } = await openPlanner(service);
  const pickup = alongRoute(1000);
  const pinned = {
    mapPicked: 'origin 1',
    originMapLat: String(pickup.lat),
    originMapLng: String(pickup.lng),
  };
  const alone = { customPickupRideMode: 'PRIVATE', customPickupSeats: '3' };
  const endRide = async () => {
    const own = createRide(service.world, 'cuenta-pasajera', sampleRide());
    live.adoptRide((await readActiveRide())!);
    cancelRide(service.world, own, 'Prueba.');
    await live.actions.refresh();
  };
  await endRide();
  const told = ride().message;
  expect(told).toMatch(/^Viaje cancelado/);
  planner.hear(readPlannerParams({ ...alone, customPickupNonce: '1' }));
  planner.hear(readPlannerParams(pinned));
  live.actions.say(told);
  const yesterdays = { originIsPinned: true, rideType: 'PRIVATE', partySize: 3 };
  planner.focus()();
  planner.focus()();
  expect(plan()).toMatchObject(yesterdays);
  expect(ride().message).toBe(told);

  const now = Date.now.bind(Date);
  const clock = jest.spyOn(Date, 'now');
  const sleep = (days: number) => clock.mockImplementation(() => now() + days * 86_400_000);
  sleep(1);
  planner.focus()();
  expect(plan()).toMatchObject({ originIsPinned: false, rideType: 'SHARED', partySize: 1 });
  expect(ride().message).toBe('');

  // A message about what has happened meanwhile stays.
  await endRide();
  sleep(2);
  planner.focus()();
  expect(ride().message).toBe(told);
  // Parameters that are passed as the planner opens are for the new plan.
  sleep(3);
  planner.hear(readPlannerParams({ ...alone, customPickupNonce: '2' }));
  planner.focus()();
  expect(plan()).toMatchObject({ rideType: 'PRIVATE', partySize: 3 });

  // The passenger may tap the same saved place every day.
  for (const day of [4, 5]) {
    sleep(day);
    planner.hear(readPlannerParams({ q: 'Avenida Juncal' }));
    planner.focus()();
    expect(plan().query).toBe('Avenida Juncal');
  }
});

test('a search that expires while the phone sleeps for hours leaves no plan behind', async () => {
  const { planTrip, actions, plan, live, ride } = await openPlanner(service);
  await planTrip();
  await actions.requestRide();
  const { world } = service;
  appStateControls.set('background');
  const now = Date.now.bind(Date);
  jest.spyOn(Date, 'now').mockImplementation(() => now() + 3 * 3_600_000);
  appStateControls.set('active');
  // The phone only learns that the search has ended once it is awake.
  endSearch(world, world.rides.get(ride().ride!.id)!);
  await live.actions.refresh();
  expect(ride()).toMatchObject({ ride: null, message: expect.stringMatching(/^No encontramos/) });
  expect(plan()).toMatchObject({ destination: null, step: 1, paymentMethod: null });
});

test('the screen for a vehicle chosen hours ago closes, unless it shows a ride or how one ended', async () => {
  const { navigate, live, left } = await openPlanner(service, { isDirect: true });
  const now = Date.now.bind(Date);
  const clock = jest.spyOn(Date, 'now');
  const returnAfter = (hours: number, params?: Record<string, string>) => {
    appStateControls.set('background');
    clock.mockImplementation(() => now() + hours * 3_600_000);
    if (params) navigate(params);
    appStateControls.set('active');
  };
  const own = createRide(service.world, 'cuenta-pasajera', sampleRide());
  live.adoptRide((await readActiveRide())!);
  returnAfter(3);
  appStateControls.set('background');
  cancelRide(service.world, own, 'Prueba.');
  await live.actions.refresh();
  returnAfter(6);
  expect(left).toEqual([]);
  returnAfter(7);
  expect(left).toEqual([]);
  // A notification is about a ride that this phone doesn't know yet.
  returnAfter(10, { view: 'live' });
  expect(left).toEqual([]);
  returnAfter(13);
  expect(left).toEqual(['home']);
});

test('the screen for a chosen vehicle isn’t left empty when its ride ends after hours', async () => {
  const { plan, live } = await openPlanner(service, { isDirect: true });
  const own = createRide(service.world, 'cuenta-pasajera', sampleRide());
  live.adoptRide((await readActiveRide())!);
  const now = Date.now.bind(Date);
  jest.spyOn(Date, 'now').mockImplementation(() => now() + 3 * 3_600_000);
  cancelRide(service.world, own, 'Prueba.');
  await live.actions.refresh();
  expect(plan().destination).not.toBeNull();
});

test('a planner opened again after hours keeps the trip of a reserved ride whose search expires', async () => {
  const { planner, plan, live } = await openPlanner(service);
  planner.focus()();
  const now = Date.now.bind(Date);
  jest.spyOn(Date, 'now').mockImplementation(() => now() + 3 * 3_600_000);
  const reserved = createRide(service.world, 'cuenta-pasajera', sampleRide());
  live.adoptRide((await readActiveRide())!);
  const leave = planner.focus();
  endSearch(service.world, reserved);
  await live.actions.refresh();
  expect(plan().destination).not.toBeNull();
  leave();
});

test('after the search for a reserved ride, the pickup isn’t one chosen on the map for another trip', async () => {
  const { planner, plan, live } = await openPlanner(service);
  const here = plan().origin;
  const { lat, lng } = alongRoute(3000);
  planner.hear(
    readPlannerParams({ mapPicked: 'origin 1', originMapLat: `${lat}`, originMapLng: `${lng}` }),
  );
  const reserved = createRide(service.world, 'cuenta-pasajera', sampleRide());
  live.adoptRide((await readActiveRide())!);
  endSearch(service.world, reserved);
  await live.actions.refresh();
  await waitFor(() => expect(plan()).toMatchObject({ originIsPinned: false, origin: here }));
});

test('the price is requested again after another phone’s ride for the same trip has ended', async () => {
  const { planner, plan, live, planTrip, until } = await openPlanner(service);
  const leave = planner.focus();
  await planTrip();
  const { latitude: lat, longitude: lng, label } = plan().destination!;
  const other = sampleRide({ destination: { lat, lng, label } });
  const ride = createRide(service.world, 'cuenta-pasajera', other);
  live.adoptRide((await readActiveRide())!);
  endSearch(service.world, ride);
  await live.actions.refresh();
  await until(() => plan().quote?.available === true);
  leave();
});

test('after a long search in vain, the passenger gets a new price', async () => {
  const { planTrip, actions, plan, live, ride, until } = await openPlanner(service);
  await planTrip();
  await actions.requestRide();
  const { quoteId } = plan().quote!;
  plan().quote!.quote!.expiresAt = new Date(0).toISOString();
  endSearch(service.world, service.world.rides.get(ride().ride!.id)!);
  await live.actions.refresh();
  expect(plan()).toMatchObject({ stage: 'READY', step: 2 });
  await until(() => isQuoteValid(plan()));
  expect(plan().quote!.quoteId).not.toBe(quoteId);
  expect(ride().message).toMatch(/^No encontramos/);
});

test('without a price, the message about the last search stays until the passenger does something', async () => {
  const { planner, actions, plan, live, ride, planTrip, until } = await openPlanner(service);
  const leave = planner.focus();
  await planTrip();
  const { latitude: lat, longitude: lng, label } = plan().destination!;
  const wishes = sampleRide({ destination: { lat, lng, label } });
  const reserved = createRide(service.world, 'cuenta-pasajera', wishes);
  live.adoptRide((await readActiveRide())!);
  service.faults.next('/client/ride-requests/preview', { status: 503, message: 'Ahora no.' });
  endSearch(service.world, reserved);
  await live.actions.refresh();
  await until(() => plan().quoteFailure === 'Ahora no.');
  expect([plan().message, ride().message]).toEqual(['', expect.stringMatching(/^No encontramos/)]);
  await actions.retryQuote();
  expect(ride().message).toBe('');
  leave();
});

test('the reason why there is no price disappears with its destination', async () => {
  const { actions, plan, planTrip, until } = await openPlanner(service);
  await planTrip();
  service.faults.next('/client/ride-requests/preview', { status: 503, message: 'Ahora no.' });
  await actions.retryQuote();
  await until(() => plan().message === 'Ahora no.');
  actions.typeDestination('Merc');
  expect(plan().message).toBe('');
});

test('a place search says if it fails or finds nothing, and repeats itself after a failure', async () => {
  const { actions, plan, until } = await openPlanner(service);
  service.faults.next('/maps/autocomplete', { status: 503, message: 'Ahora no.' });
  actions.typeDestination('Universidad');
  await until(() => plan().searchProblem === 'Ahora no.');
  await waitFor(() => expect(plan().suggestions).not.toEqual([]), { timeout: 8000 });
  expect(plan().searchProblem).toBe('');

  actions.typeDestination('xqzw');
  await until(() => plan().searchProblem);
  expect(plan()).toMatchObject({
    suggestions: [],
    searchProblem: 'No encontramos una dirección. Incluye la ciudad.',
  });
});
