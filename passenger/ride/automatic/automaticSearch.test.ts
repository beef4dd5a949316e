import { waitFor } from '@testing-library/react-native';

import { passengerKeys } from '@/core/data/keys';
import { passengerQueries } from '@/core/data/queryClient';
import { appStateControls } from '@/device/app-state/index.simulated';
import { reachabilityControls } from '@/device/reachability/index.simulated';
import type { RideRequest } from '@/domain/rides';
import { standAlong } from '@/testing/passengerPlan';
import { serviceInTests } from '@/testing/serviceInTests';
import { signInAs } from '@/testing/signInAs';
import { ROUTE, workingUnit, ZONE_ID } from '@/testing/workingUnit';

import { createAutomaticSearch, searchPaymentIssue } from './automaticSearch';
import { amountText, estimatesUsd, readAutomaticParams, readDirections, withChoice } from './rules';

const service = serviceInTests();
const CREATE = '/client/ride-requests';
const USER = 'cuenta-pasajera';
const running: (() => void)[] = [];
afterEach(() => {
  running.splice(0).forEach((end) => end());
  passengerQueries.clear();
});

async function open({ hasVehicle = true, excludeUnitId = '', isConnected = true } = {}) {
  if (hasVehicle) workingUnit(service);
  await signInAs('pasajera@example.com');
  await standAlong(1500);
  const left: string[] = [];
  const params = readAutomaticParams({
    routeId: ROUTE.id,
    targetZoneId: ZONE_ID,
    payment: 'USD_CASH',
    excludeUnitId,
  });
  const search = createAutomaticSearch(params, USER, {
    toRide: () => left.push('ride'),
    toHome: () => left.push('home'),
    toDemoUnit: () => left.push('demo'),
    toPlanner: () => left.push('planner'),
  });
  reachabilityControls.set(isConnected);
  running.push(search.start());
  return { search, left, see: search.store.getState };
}

const activeRide = () => passengerQueries.getQueryData<RideRequest>(passengerKeys.activeRide);
const ridesOf = () =>
  service.world.rides
    .all()
    .filter(({ passengerId, status }) => passengerId === USER && status === 'SEARCHING');

test('a search finds a price, and confirming it twice makes one ride', async () => {
  const { search, left, see } = await open();
  await search.next();
  expect(see()).toMatchObject({ message: '', offer: { quote: { available: true } } });
  await Promise.all([search.next(), search.next()]);
  expect(left).toEqual(['ride']);
  expect(activeRide()?.id).toBe(ridesOf()[0]?.id);
  expect(ridesOf()).toHaveLength(1);
});

test('after a lost answer, the wishes are locked, and trying again makes no second ride', async () => {
  const { search, left, see } = await open();
  await search.next();
  service.faults.next(CREATE, { lostAnswer: true });
  service.faults.next(`${CREATE}/active`, {});
  service.faults.next(`${CREATE}/active`, { status: 503 });
  await search.next();
  expect(see()).toMatchObject({ isUncertain: true, busy: false });
  search.choose({ seats: 3 });
  expect(see().wishes.seats).toBe(1);
  await search.next();
  expect(left).toEqual(['ride']);
  expect(ridesOf()).toHaveLength(1);
});

test('a passenger whose free ride is already used is told so, and isn’t charged', async () => {
  const { accounts } = service.world;
  const passenger = accounts.get(USER)!;
  const { freeRidesUsed } = passenger;
  accounts.update(accounts.get('cuenta-vecindad-5')!, { firstPaidTripAt: service.clock.now() });
  const { search, left, see } = await open();
  await waitFor(() => expect(see().hasFreeRide).toBe(true));
  search.choose({ payment: 'KELTO_BALANCE' });
  await search.next();
  accounts.update(passenger, { freeRidesUsed: freeRidesUsed + 1 });
  await search.next();
  expect(see().message).toMatch(/^Tu viaje gratis ya se usó\./);
  expect(ridesOf()).toEqual([]);
  await waitFor(() => expect(see().hasFreeRide).toBe(false));

  accounts.update(passenger, { freeRidesUsed });
  await search.next();
  await search.next();
  expect(left).toEqual(['ride']);
  expect(activeRide()).toMatchObject({ freeRide: true });
});

test('the balance is read again after a failed read, a purchase elsewhere and a recharge', async () => {
  service.faults.next('/client/access-wallet', { status: 503 });
  const { search, left, see } = await open();
  await waitFor(() => expect(see().rate).not.toBeNull());
  expect(see().balanceUsd).toBeNull();
  search.choose({ payment: 'KELTO_BALANCE' });
  await search.next();
  await waitFor(() => expect(searchPaymentIssue(see())).toBeNull());

  // Another phone spends the balance.
  const { ledger } = service.world;
  const cents = ledger.balance(`wallet/${USER}`);
  ledger.move('fee/all', `wallet/${USER}`, 'kelto', cents);
  await search.next();
  expect(see().message).toBe('No tienes saldo suficiente.');
  await waitFor(() => expect(see().balanceUsd).toBe(0));
  await search.next();
  // The recharge arrives while the price is already shown.
  ledger.move('recharge/all', 'bank', `wallet/${USER}`, cents);
  await search.next();
  expect(see().message).toMatch(/^Saldo KELTO insuficiente/);
  await waitFor(() => expect(see().message).toBe(''));
  expect(searchPaymentIssue(see())).toBeNull();
  await search.next();
  expect(left).toEqual(['ride']);
});

test('without a connection, the balance is read once it returns, without a tap', async () => {
  const { search, see } = await open({ isConnected: false });
  await search.next();
  expect(see()).toMatchObject({ balanceUsd: null, rate: null, busy: false });
  reachabilityControls.set(true);
  await waitFor(() => expect(see()).toMatchObject({ balanceUsd: 25, rate: 36.5 }));
});

test.each([
  ['without a vehicle', { hasVehicle: false }],
  ['with only the vehicle that was given up', { excludeUnitId: 'unidad-mixta' }],
])('%s, the home continues the search', async (_, around) => {
  const { search, left } = await open(around);
  await search.next();
  expect(left).toEqual(['home']);
  expect(passengerQueries.getQueryData([...passengerKeys.automaticSearch, USER])).toMatchObject({
    routeId: ROUTE.id,
    payment: 'USD_CASH',
    excludeUnitId: '',
    ...('excludeUnitId' in around && around),
  });
  expect(service.world.interests.get(USER)).toMatchObject({ unitId: null });
});

test('a passenger who has walked on since the quote has to search again', async () => {
  const { search, left, see } = await open();
  await search.next();
  await standAlong(1600);
  await search.next();
  expect(see()).toMatchObject({
    offer: null,
    message: 'Cambió tu ubicación o venció la cotización. Vuelve a buscar.',
  });
  expect(left).toEqual([]);
});

test('invalid parameters are ignored, and prices are estimated without asking the service', () => {
  expect(readDirections('nonsense', 'zona', '')).toEqual([
    { id: 'zona', label: 'Sentido del viaje anterior' },
  ]);
  const directions = [{ id: 'zona', label: 'Tipuro', fareUsdCents: 150 }];
  const wishes = {
    directionId: 'zona',
    seats: 2,
    comfort: 'ANY',
    payment: null,
    rideType: 'SHARED',
    pickup: 'WALK_TO_PICKUP',
  } as const;
  const prices = { estimates: estimatesUsd(wishes, directions), quote: null, rate: 40 };
  expect(amountText('USD_CASH', prices)).toBe('$3.00 – $4.50');
  expect(amountText('CASH', prices)).toBe('Bs 120,00 – Bs 180,00');
  expect(amountText('CASH', { ...prices, rate: null })).toBe('');
  expect(estimatesUsd(withChoice(wishes, { rideType: 'PRIVATE' }), directions)).toEqual([]);
  const atDoor = withChoice({ ...wishes, seats: 4 }, { pickup: 'AUTO_DETOUR' });
  expect(withChoice(atDoor, { seats: 3 }).pickup).toBe('WALK_TO_PICKUP');
});

/** Puts the app in the background for hours. */
function leaveFor(hours: number) {
  appStateControls.set('background');
  const later = Date.now() + hours * 3_600_000;
  jest.spyOn(Date, 'now').mockReturnValue(later);
  appStateControls.set('active');
}

test('a passenger who returns hours later starts again at the home', async () => {
  const { search, left } = await open();
  const cover = search.focus();
  leaveFor(1);
  expect(left).toEqual([]);
  // The screen that they return to is another one, which must stay open.
  cover();
  leaveFor(3);
  expect(left).toEqual([]);
  running.push(search.focus());
  expect(left).toEqual(['home']);
  // The phone fell asleep during a search.
  const searching = search.next();
  leaveFor(3);
  expect(left).toEqual(['home', 'home']);
  await searching;
});

test('a request that may have become a ride is still there hours later', async () => {
  const { search, left, see } = await open();
  running.push(search.focus());
  await search.next();
  service.faults.next(CREATE, { lostAnswer: true });
  service.faults.next(`${CREATE}/active`, {});
  service.faults.next(`${CREATE}/active`, { status: 503 });
  const requesting = search.next();
  leaveFor(3);
  expect(left).toEqual([]);
  jest.restoreAllMocks();
  await requesting;
  expect(see().isUncertain).toBe(true);
  leaveFor(3);
  expect(left).toEqual([]);
});
