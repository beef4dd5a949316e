import { boardPassenger, completeRide, createRide, matchRide } from '@/backend/rides/rides';
import { sampleRide } from '@/backend/seeds/sampleRide';
import { metersBetween } from '@/domain/coordinates';
import type { DemoSession } from '@/domain/rides';
import { placeReturn } from '@/passenger/trayectos/places/placeReturn';
import { openPlanner, standAlong } from '@/testing/passengerPlan';
import { serviceInTests } from '@/testing/serviceInTests';
import { alongRoute } from '@/testing/workingUnit';

import { readActiveRide } from '../activeRide';
import { isLiveRideRequest } from '../stage';
import { newTrip, NOTHING_HANDED, tripTo } from './params';
import { isQuoteValid } from './quoteFigures';

/** Opens the planner in each possible way, from each state in which it may have been left. */

const service = serviceInTests();
const CREATE = '/client/ride-requests';
type Opened = Awaited<ReturnType<typeof openPlanner>>;

/** Chooses the pickup or the destination on the map, whose screen passes back both. */
function pickOnMap({ plan, navigate }: Opened, mode: 'origin' | 'destination', meters: number) {
  const { origin, originLabel, destination } = plan();
  const other = mode === 'origin' ? destination : { ...origin, label: originLabel };
  const question = {
    mode,
    returnTo: 'routes',
    ...(other && {
      otherLat: String(other.latitude),
      otherLng: String(other.longitude),
      otherLabel: other.label,
    }),
  };
  const { lat: latitude, lng: longitude } = alongRoute(meters);
  navigate(placeReturn(question, { latitude, longitude }, 'Plaza').params);
}

const LEFT = {
  'as it opened': async () => undefined,
  'with a private ride from a pickup on the map': async (opened) => {
    pickOnMap(opened, 'origin', 3000);
    await opened.planTrip();
    opened.actions.chooseRideType('PRIVATE');
    opened.actions.chooseSeats(3);
    opened.actions.goToStep(3);
  },
  'after a trial run': async ({ planner }) => {
    planner.know({ demo: { runId: 'prueba', scope: 'INDIVIDUAL' } as unknown as DemoSession });
    planner.know({ demo: null });
  },
  'with a search that was cancelled': async ({ planTrip, actions }) => {
    await planTrip('KELTO_BALANCE');
    await actions.requestRide();
    await actions.cancelSearch();
  },
  'with a finished trip that nobody has rated': async ({ live }) => {
    const { world } = service;
    const ride = createRide(world, 'cuenta-pasajera', sampleRide({ partySize: 2 }));
    live.adoptRide((await readActiveRide())!);
    matchRide(world, ride, world.units.get('unidad-mixta')!);
    boardPassenger(world, ride);
    completeRide(world, ride);
    await live.actions.refresh();
  },
  'with a search under way': async ({ planTrip, actions }) => {
    await planTrip();
    await actions.requestRide();
  },
  'with a request on its way': async ({ planTrip, actions, until }) => {
    await planTrip();
    const asked = service.faults.calls(`${CREATE}/preview`);
    service.faults.next(`${CREATE}/preview`, { delayMs: 500 });
    void actions.requestRide();
    await until(() => service.faults.calls(`${CREATE}/preview`) > asked);
  },
  'in doubt about a request': async ({ planTrip, actions }) => {
    await planTrip();
    service.faults.next(CREATE, { status: 503 });
    service.faults.always(`${CREATE}/active`, { status: 503 });
    await actions.requestRide();
  },
} satisfies Record<string, (opened: Opened) => Promise<void>>;

const WAYS = {
  'the tab': () => undefined,
  '"¿A dónde vas?"': ({ navigate }) => navigate(newTrip()),
  '"¿A dónde vas?" and a destination on the map': (opened) => {
    opened.navigate(newTrip());
    pickOnMap(opened, 'destination', 5000);
  },
  'a saved place': ({ navigate }) => {
    const [address, label] = ['Avenida Juncal', 'Casa'];
    navigate(tripTo({ id: 'casa', kind: 'HOME', label, address, ...alongRoute(5000) }));
  },
  'an address': ({ navigate }) => navigate(tripTo({ address: 'Avenida Juncal' })),
  'a private ride for two': ({ navigate }) =>
    navigate({
      ...NOTHING_HANDED,
      customPickupNonce: '1',
      customPickupRideMode: 'PRIVATE',
      customPickupSeats: '2',
    }),
} satisfies Record<string, (opened: Opened) => void>;

/** Everything except the tab starts a new trip. */
const NEW_TRIP = {
  '"¿A dónde vas?"': 'to nowhere, from here, 1 SHARED, step 1',
  '"¿A dónde vas?" and a destination on the map':
    'to Plaza, from here, 1 SHARED, step 1, with a price',
  'a saved place': 'to Casa, from here, 1 SHARED, step 1, with a price',
  'an address': 'to "Avenida Juncal", from here, 1 SHARED, step 1',
  'a private ride for two': 'to nowhere, from here, 2 PRIVATE, step 1',
};
/** A request stays as it is, however the planner is opened. */
const stays = (expected: string) => ({
  'the tab': expected,
  '"¿A dónde vas?"': expected,
  'a saved place': expected,
  'a private ride for two': expected,
});
const TABLE: Record<keyof typeof LEFT, Partial<Record<keyof typeof WAYS, string>>> = {
  'as it opened': { ...NEW_TRIP, 'the tab': 'to nowhere, from here, 1 SHARED, step 1' },
  'with a private ride from a pickup on the map': {
    ...NEW_TRIP,
    'the tab': 'to Trabajo, from the map, 3 PRIVATE, step 3',
  },
  'after a trial run': NEW_TRIP,
  'with a search that was cancelled': {
    ...NEW_TRIP,
    'the tab': 'to Trabajo, from here, 1 SHARED, step 3',
  },
  'with a finished trip that nobody has rated': {
    ...NEW_TRIP,
    // The finished trip covers the plan until the passenger closes it.
    '"¿A dónde vas?" and a destination on the map': undefined,
  },
  'with a search under way': stays('to Trabajo, from here, 1 SHARED, step 4, asked for'),
  'with a request on its way': stays('to Trabajo, from here, 1 SHARED, step 4, asked for'),
  'in doubt about a request': stays('to Trabajo, from here, 1 SHARED, step 4'),
};

const PHONE_IS_AT = 2000;
function standing({ plan, ride }: Opened): string {
  const { destination, query, origin, originIsPinned, partySize, rideType, step } = plan();
  const to = destination?.label ?? (query ? `"${query}"` : 'nowhere');
  const { lat: latitude, lng: longitude } = alongRoute(PHONE_IS_AT);
  const isHere = metersBetween(origin, { latitude, longitude }) < 15;
  const from = originIsPinned ? 'the map' : isHere ? 'here' : 'an old place';
  const isAsked = isLiveRideRequest(ride().ride);
  const more = isAsked ? ', asked for' : isQuoteValid(plan()) ? ', with a price' : '';
  return `to ${to}, from ${from}, ${partySize} ${rideType}, step ${step}${more}`;
}

const cases = Object.entries(TABLE).flatMap(([left, ways]) =>
  Object.entries(ways).flatMap(([way, expected]) =>
    expected ? [[left, way, expected] as const] : [],
  ),
);

test.each(cases)('the planner, left %s and then opened with %s, leads %s', async (...given) => {
  const [left, way, expected] = given;
  const opened = await openPlanner(service);
  const { planner, ride, until } = opened;
  await LEFT[left as keyof typeof LEFT](opened);
  const { message, ride: shown } = ride();

  // The passenger has gone to the home screen, and opens the planner from there.
  planner.focus()();
  await standAlong(PHONE_IS_AT);
  WAYS[way as keyof typeof WAYS](opened);
  const leave = planner.focus();
  await until(() => standing(opened) === expected).catch(() => undefined);
  expect(standing(opened)).toBe(expected);
  // A finished trip still waits for its rating, and a message about a refund is still shown.
  if (way === '"¿A dónde vas?"') {
    expect(ride()).toMatchObject({ message, ...(shown && { ride: { id: shown.id } }) });
  }
  leave();
});

test('going back to an earlier address in a browser doesn’t empty the plan', async () => {
  const opened = await openPlanner(service);
  const { navigate, plan, until } = opened;
  const former = newTrip();
  navigate(former);
  pickOnMap(opened, 'destination', 5000);
  await until(() => isQuoteValid(plan()));
  navigate(former);
  expect(plan().destination).toMatchObject({ label: 'Plaza' });
});
