import { orderOfRide, payOrder } from '@/backend/orders/orders';
import { giveUpAim } from '@/backend/rides/aim';
import {
  arriveAtPickup,
  boardPassenger,
  cancelRide,
  completeRide,
  createRide,
  endSearch,
  matchRide,
  missPassenger,
  receiveCash,
} from '@/backend/rides/rides';
import { sampleRide } from '@/backend/seeds/sampleRide';
import { answerTicket, openTicket } from '@/backend/support/tickets';
import { recordFix } from '@/backend/units/units';
import { passengerKeys } from '@/core/data/keys';
import { passengerQueries } from '@/core/data/queryClient';
import { createSession } from '@/core/session/session';
import { pause } from '@/core/tools/pause';
import { EMERGENCY_SUBJECT } from '@/domain/messages';
import type { RideRequest } from '@/domain/rides';
import { openPlanner, standAlong } from '@/testing/passengerPlan';
import { serviceInTests } from '@/testing/serviceInTests';
import { alongRoute } from '@/testing/workingUnit';

import { readActiveRide } from '../activeRide';
import { isAtMeetingPoint, searchSeconds, showsPaidDialog, silentSince } from './figures';
import { accountRide, createLiveRide } from './liveRide';
import type { PickupFix } from './state';
import { shownPassenger } from './view/LiveMap';
import { headerTexts } from './view/texts';

const service = serviceInTests();
const PATH = '/client/ride-requests';

/**
 * Requests a ride. `own` is the service's record of it, `searching` the first one that the app
 * received.
 */
async function openRide(method: 'KELTO_BALANCE' | 'PAGO_MOVIL' | 'USD_CASH' = 'USD_CASH') {
  const hand = await openPlanner(service);
  await hand.planTrip(method);
  await hand.actions.requestRide();
  const searching = hand.ride().ride!;
  const { world } = service;
  const own = world.rides.get(searching.id)!;
  return {
    ...hand,
    searching,
    own,
    match: () => matchRide(world, own, world.units.get('unidad-mixta')!),
    /** Delays the next answer about the ride, and makes it return this older record. */
    answerLate: (ride: RideRequest) =>
      service.faults.next(`${PATH}/${ride.id}`, {
        delayMs: 300,
        body: JSON.stringify({ ok: true, data: ride }),
      }),
  };
}

test('a late answer doesn’t take the ride back to an earlier stage', async () => {
  const { searching, match, answerLate, live, ride } = await openRide();
  answerLate(searching);
  const late = live.actions.refresh();
  match();
  await live.actions.refresh();
  expect(ride().ride?.status).toBe('MATCHED');
  await late;
  expect(ride().ride?.status).toBe('MATCHED');

  const matched = ride().ride!;
  answerLate(matched);
  const later = live.actions.refresh();
  // This record comes with the answer to a position, not through the channel.
  live.adoptRide({ ...matched, status: 'PICKED_UP', ridePhase: 'IN_PROGRESS' });
  await later;
  expect(ride().ride?.status).toBe('PICKED_UP');
});

test('an answer that arrives after the sign-out isn’t shown to the next account', async () => {
  const { searching, until, close: closePlanner } = await openRide();
  // The planner has a ride store of its own, which wouldn't notice that the account leaves.
  closePlanner();
  const session = createSession();
  const close = session.open();
  const { adoptRide, actions } = accountRide();
  adoptRide(searching);
  const path = `${PATH}/${searching.id}`;
  // The service gave this answer before the sign-out, but it arrives afterwards.
  const answer = { status: 200, body: JSON.stringify({ ok: true, data: searching }) };
  service.faults.next(path, { ...answer, delayMs: 300 });
  const asked = service.faults.calls(path);
  const late = actions.refresh();
  await until(() => session.store.getState().user && service.faults.calls(path) > asked);
  await session.actions.signOut({ forgetDevice: true });
  await late;
  close();
  expect(passengerQueries.getQueryData(passengerKeys.activeRide)).toBeUndefined();
});

const refuse = (...[world, ride]: Parameters<typeof endSearch>) => giveUpAim(world, ride);
test.each([
  ['cancelled', cancelRide, /^Tu dinero volvió al Saldo KELTO\./],
  [
    'not accepted in time',
    endSearch,
    /^No encontramos un Kelto compatible a tiempo\. Tu dinero volvió/,
  ],
  ['refused by its driver', refuse, /^El conductor no pudo recogerte\. Tu dinero volvió/],
] as const)('a ride that was %s frees the planner, and stays over', async (_, end, text) => {
  const { searching, own, live, ride, plan } = await openRide('KELTO_BALANCE');
  live.actions.open('safety');
  end(service.world, own, 'Prueba.');
  await live.actions.refresh();
  const message = expect.stringMatching(text);
  expect(ride()).toMatchObject({ ride: null, dialogs: [], message });
  expect(plan()).toMatchObject({ stage: 'READY', step: 3 });
  live.adoptRide(searching);
  expect(ride().ride).toBeNull();
  expect(passengerQueries.getQueryData(passengerKeys.activeRide)).toBeNull();
});

test('after a refunded transfer, the planner suggests paying from the balance', async () => {
  const { searching, live, plan } = await openRide();
  const refunded = { paymentMethod: 'PAGO_MOVIL', paymentStatus: 'REFUNDED' } as const;
  live.adoptRide({ ...searching, ...refunded, status: 'EXPIRED' });
  expect(plan()).toMatchObject({ stage: 'READY', paymentMethod: 'KELTO_BALANCE' });
});

test('without live updates, the app asks by itself what has become of the ride', async () => {
  const { own, live, ride, until } = await openRide();
  await until(() => ride().isLive);
  live.store.setState({ isLive: false });
  service.faults.always(`${PATH}/${own.id}`, { status: 503 });
  cancelRide(service.world, own, 'Prueba.');
  await pause(500); // until the app has heard of this in vain
  service.faults.clear();
  await until(() => !ride().ride);
});

test('a passenger sees since when their driver has been silent, and then why the ride ended', async () => {
  const { match, live, ride } = await openRide('KELTO_BALANCE');
  match();
  await live.actions.refresh();
  expect(silentSince(ride())).toBeNull();
  await service.clock.advance(3 * 60_000);
  // The app hasn't read the ride since, so it knows nothing about the driver's silence.
  expect(silentSince(ride())).toBeNull();
  await live.actions.refresh();
  expect(silentSince(ride())).not.toBeNull();
  await service.clock.advance(13 * 60_000);
  // The first call may only renew the session.
  await live.actions.refresh().catch(() => live.actions.refresh());
  const { message } = ride();
  expect(message).toMatch(/^Perdimos el contacto con tu conductor\. Tu dinero volvió/);
});

test('a long search says until when it lasts, and how many seconds are left', async () => {
  const { searching, live, ride } = await openRide();
  expect(headerTexts(ride()).subtitle).toMatch(/^Estamos encontrando/);
  const createdAt = '2026-12-24T12:00:00Z';
  const expiresAt = '2026-12-24T12:15:00Z';
  live.adoptRide({ ...searching, createdAt, expiresAt });
  expect(headerTexts(ride()).subtitle).toMatch(
    /^Te avisaremos\. Buscamos hasta las 08:15 a\.\sm\.$/,
  );
  expect(searchSeconds({ ...ride(), nowMs: Date.parse(createdAt) + 60_000 })).toBe(840);
});

test('only the phone’s position tells a passenger that they are at the meeting point', async () => {
  const { match, live, ride } = await openRide();
  match();
  await live.actions.refresh();
  const { id: rideId, pickupMeetingLat: latitude, pickupMeetingLng: longitude } = ride().ride!;
  const at = (metersNorth: number): PickupFix => ({
    rideId,
    at: 0,
    point: { latitude: latitude! + metersNorth / 111_195, longitude: longitude! },
  });
  // The passenger has chosen a start on the trayecto, wherever they are.
  live.adoptRide({ ...ride().ride!, originLat: latitude!, originLng: longitude! });
  const shown = [null, { ...at(0), rideId: 'before' }, at(34), at(36)].map((fix) => {
    const state = { ...ride(), fix };
    return [isAtMeetingPoint(state), headerTexts(state).subtitle, shownPassenger(state)];
  });
  expect(shown).toEqual([
    [false, 'Espéralo en el punto de encuentro.', null],
    [false, 'Espéralo en el punto de encuentro.', null],
    [true, 'Espera aquí. Tu Kelto viene hacia ti.', at(34).point],
    [false, 'Te guiamos mientras tu Kelto se acerca.', at(36).point],
  ]);
});

test('while a search is being cancelled, the screen doesn’t say that it goes on', async () => {
  const { actions, ride } = await openRide();
  const cancelled = actions.cancelSearch();
  expect(headerTexts(ride()).title).toBe('Cancelando tu solicitud…');
  await cancelled;
  expect(ride().ride).toBeNull();
});

test('a driver who has driven on is no longer shown as waiting', async () => {
  const { own, match, live, ride } = await openRide();
  match();
  arriveAtPickup(service.world, own);
  await live.actions.refresh();
  expect(headerTexts(ride()).connection).toMatch(/^Espera · /);
  service.world.rides.update(own, { isMissed: true });
  await live.actions.refresh();
  expect(headerTexts(ride()).title).toBe('¿Tu KELTO pasó de largo?');
  expect(headerTexts(ride()).connection).not.toMatch(/Espera/);
});

test('a new ride starts without the messages, ratings and dialogs of the one before', async () => {
  const { actions, live, ride } = await openRide('KELTO_BALANCE');
  live.actions.rate(1);
  await actions.cancelSearch();
  expect(ride().message).toMatch(/^Tu dinero volvió/);
  // This ride was requested on another screen, so this store only hears of it.
  createRide(service.world, 'cuenta-pasajera', sampleRide());
  const next = await readActiveRide();
  live.adoptRide(next!);
  expect(ride()).toMatchObject({ ride: { id: next!.id }, message: '', rating: 5 });

  // A dialog that is still open must not cancel the next ride, and late records of older rides must
  // not end it.
  live.actions.requestCancelRide();
  expect(ride().dialogs).toEqual(['cancel']);
  live.adoptRide({ ...next!, id: 'otro' });
  expect(ride().dialogs).toEqual([]);
  live.adoptRide({ ...next!, status: 'CANCELLED' });
  live.adoptRide({ ...next!, id: 'anterior', status: 'COMPLETED', ridePhase: 'COMPLETED' });
  expect(ride().ride?.id).toBe('otro');
});

test('a ride can be cancelled while the answer to the previous cancellation is still on its way', async () => {
  const { actions, own, searching, ride, until } = await openRide();
  await until(() => ride().isLive);
  service.faults.next(`${PATH}/${searching.id}`, { delayMs: 2000 });
  const late = actions.cancelSearch();
  await until(() => service.faults.calls(`${PATH}/${searching.id}`) > 0);
  cancelRide(service.world, own, 'Prueba.');
  await until(() => !ride().ride);
  const next = createRide(service.world, 'cuenta-pasajera', sampleRide());
  await until(() => ride().ride?.id === next.id);
  await actions.cancelSearch();
  expect(next.status).toBe('CANCELLED');
  await late;
});

test('a late event about a ride that this app has never shown doesn’t change the plan', async () => {
  const old = createRide(service.world, 'cuenta-pasajera', sampleRide());
  cancelRide(service.world, old, 'Prueba.');
  const { planTrip, actions, plan, ride, until } = await openPlanner(service);
  await planTrip();
  actions.goToStep(2);
  await until(() => ride().isLive);
  service.world.raise({ type: 'ride-changed', ride: old });
  await until(() => ride().over.has(old.id));
  expect(plan()).toMatchObject({ step: 2, message: '' });
  expect(ride().message).toBe('');
});

test('messages from the search and the wait disappear as the ride moves on', async () => {
  const { own, match, planner, plan, live, ride } = await openRide();
  planner.store.setState({ message: 'Tu solicitud se registró.' });
  match();
  await live.actions.refresh();
  expect(plan().message).toBe('');
  live.actions.say('No pudimos actualizar tus favoritos.');
  boardPassenger(service.world, own);
  await live.actions.refresh();
  expect(ride().message).toBe('');
});

test('cancelling just as the passenger boards shows why it failed, and the message stays', async () => {
  const { own, match, live, ride } = await openRide();
  match();
  await live.actions.refresh();
  // This app gets no live updates, and doesn't poll.
  const deaf = createLiveRide();
  deaf.adoptRide(ride().ride!);
  boardPassenger(service.world, own);
  await deaf.actions.cancelSearch();
  const { message } = deaf.store.getState();
  expect(message).toMatch(/ya no se puede cancelar/);
  await deaf.actions.refresh();
  expect(deaf.store.getState()).toMatchObject({ ride: { status: 'PICKED_UP' }, message });
});

test('cancelling just as the driver leaves without the passenger shows why the ride ended', async () => {
  const { own, match, live, ride } = await openRide();
  match();
  await live.actions.refresh();
  const deaf = createLiveRide();
  deaf.adoptRide(ride().ride!);
  missPassenger(service.world, own, false);
  await deaf.actions.cancelSearch();
  expect(deaf.store.getState().message).toMatch(/^El conductor registró que no abordaste/);
});

test('a call for help is only reported as failed if support has certainly not received it', async () => {
  // A case from before this ride doesn't count for it.
  openTicket(service.world, {
    accountId: 'cuenta-pasajera',
    mode: 'PASSENGER',
    category: 'ROUTES',
    subject: EMERGENCY_SUBJECT,
    message: 'Antes.',
  });
  await service.clock.advance(60_000);
  const { own, match, live, ride } = await openRide();
  match();
  boardPassenger(service.world, own);
  await live.actions.refresh();
  const [path, cases] = [`${PATH}/${own.id}/emergency`, '/client/support/tickets'];
  const { faults } = service;

  faults.always(path, { status: 503, message: 'Sin servicio.' });
  await live.actions.activateEmergency();
  expect(ride().sos).toMatchObject({
    answer: null,
    error: expect.stringMatching(/911.* Sin servicio\.$/),
  });

  faults.clear();
  faults.always(path, { lostAnswer: true });
  faults.always(cases, { lostAnswer: true });
  await live.actions.activateEmergency();
  expect(ride().sos).toMatchObject({
    answer: null,
    error: expect.stringMatching(/911.* No sabemos si/),
  });

  faults.clear();
  faults.always(path, { lostAnswer: true });
  await live.actions.activateEmergency();
  const [heard] = service.world.ticketsOfAccount(own.passengerId).filter((each) => each.rideId);
  expect(ride().sos).toMatchObject({ answer: { supportTicketId: heard!.id }, error: '' });

  // Support has solved the case, and the next call fails. The solved case isn't the answer to that
  // call.
  answerTicket(service.world, heard!, 'Quedó resuelto.', 'RESOLVED');
  faults.clear();
  faults.always(path, { status: 503, message: 'Sin servicio.' });
  await live.actions.activateEmergency();
  expect(ride().sos?.error).toMatch(/ Sin servicio\.$/);
});

test('the dialog for urgent help stays open when the trip ends, and the rating comes after it', async () => {
  const { own, match, live, ride } = await openRide();
  match();
  boardPassenger(service.world, own);
  await live.actions.refresh();
  live.actions.open('safety');
  service.faults.next(`${PATH}/${own.id}/emergency`, { status: 422, message: 'Ahora no.' });
  const call = live.actions.activateEmergency();
  completeRide(service.world, own);
  await live.actions.refresh();
  await call;
  expect(ride()).toMatchObject({
    ride: { status: 'COMPLETED' },
    sos: { error: expect.stringMatching(/ Ahora no\.$/) },
  });
  expect(ride().dialogs).toEqual(['safety']);
  live.actions.shut('safety');
  expect(ride().dialogs).toEqual(['rating']);
});

test('the payment dialog waits until the passenger has closed the one about the driver’s arrival', async () => {
  const { own, match, live, ride, until } = await openRide('KELTO_BALANCE');
  match();
  arriveAtPickup(service.world, own);
  await live.actions.refresh();
  live.look();
  await until(() => ride().arrivalIsShown);
  live.adoptRide({ ...ride().ride!, paymentStatus: 'PAID' });
  expect(ride().paidNoticeIsWanted).toBe(true);
  expect(showsPaidDialog(ride())).toBe(false);
  live.actions.dismissArrival();
  expect(showsPaidDialog(ride())).toBe(true);
});

test('automatic boarding by position only happens if the passenger has allowed it', async () => {
  const { own, match, live, until } = await openRide('KELTO_BALANCE');
  const { world } = service;
  match();
  arriveAtPickup(world, own);
  await live.actions.refresh();
  /**
   * Moves the vehicle and the passenger. Switching automatic boarding twice makes the phone send
   * its position at once.
   */
  const ride = async (meters: number) => {
    recordFix(world, world.units.get('unidad-mixta')!, alongRoute(meters));
    live.actions.toggleAutoBoarding();
    live.actions.toggleAutoBoarding();
    await standAlong(meters);
    const { lat } = alongRoute(meters);
    const phones = () => [...(world.passengerFixes.get(own.id)?.phones.values() ?? [])];
    await until(() => phones().some((phone) => phone.lat === lat));
  };
  await ride(1600);
  await ride(1800);
  expect(own.status).toBe('MATCHED');
  live.actions.toggleAutoBoarding();
  await standAlong(1801);
  await until(() => own.status === 'PICKED_UP');
});

test('a waiting passenger’s phone sends its position again after a lost connection', async () => {
  const { own, match, live, until } = await openRide('KELTO_BALANCE');
  const { passengerFixes } = service.world;
  match();
  await live.actions.refresh();
  await until(() => passengerFixes.has(own.id));
  live.store.setState({ isLive: false });
  passengerFixes.clear(); // the service was started again, and the phone hasn't moved
  live.store.setState({ isLive: true });
  await until(() => passengerFixes.has(own.id));
});

test('a notification opens the rating of a finished trip, even a closed one, but not during a ride', async () => {
  const { own, match, actions, live, ride, plan, planTrip, until } = await openRide();
  match();
  boardPassenger(service.world, own);
  completeRide(service.world, own);
  // The trip ended at another stop, which the phone only learns now.
  service.world.rides.update(own, { destination: { ...own.meetingPoint, label: 'Otra parada' } });
  await live.actions.refresh();
  await until(() => ride().dialogs.includes('rating'));
  actions.returnToTravelMap();
  expect(plan()).toMatchObject({ destination: null, stage: 'PLANNING' });
  await planTrip();
  // A phone that has just woken up has no connection for a moment.
  service.faults.next(`${PATH}/${own.id}`, { lostAnswer: true });
  await live.actions.askRating(own.id);
  expect(ride()).toMatchObject({ ride: { id: own.id }, dialogs: ['rating'] });

  actions.returnToTravelMap();
  expect(plan()).toMatchObject({ destination: { label: 'Trabajo' }, step: 4 });
  const { id } = createRide(service.world, 'cuenta-pasajera', sampleRide());
  live.adoptRide((await readActiveRide())!);
  // Otherwise, the new ride's map would show the route of the plan before it.
  expect(plan().quote).toBeNull();
  await live.actions.askRating(own.id);
  expect(ride()).toMatchObject({ ride: { id }, dialogs: [] });
});

test('a passenger whose phone was away learns afterwards that the driver has received the cash', async () => {
  const { own, match, live, ride, until } = await openRide('USD_CASH');
  match();
  boardPassenger(service.world, own);
  completeRide(service.world, own);
  await live.actions.refresh();
  const away = createLiveRide();
  away.adoptRide(ride().ride!);
  receiveCash(service.world, own);
  // By now, the service no longer repeats the events about this ride.
  await service.clock.advance(7 * 60_000);
  const end = away.start();
  await until(() => away.store.getState().ride?.paymentStatus === 'PAID');
  end();
});

test('the balance is read again once the reserved fare has been charged', async () => {
  const { own, match, live } = await openRide('KELTO_BALANCE');
  match();
  await live.actions.refresh();
  passengerQueries.setQueryData(passengerKeys.accessWallet, {});
  boardPassenger(service.world, own);
  await live.actions.refresh();
  expect(passengerQueries.getQueryState(passengerKeys.accessWallet)?.isInvalidated).toBe(true);
});

test('behind other screens, the ride is followed, but its routes and its transfer aren’t read again', async () => {
  const { own, match, live, ride, until, close } = await openRide('PAGO_MOVIL');
  const { world, faults } = service;
  match();
  await until(() => ride().order && ride().walk.route && ride().eta);
  const end = live.followToEnd();
  close();
  const asked = () =>
    ['/maps/directions', `${PATH}/${own.id}/payment`].map((path) => faults.calls(path));
  const [before, known] = [asked(), ride()];
  recordFix(world, world.units.get('unidad-mixta')!, alongRoute(900));
  await until(() => ride().ride?.matchedJourney?.unit.lat === alongRoute(900).lat);
  expect(asked()).toEqual(before);
  const { order, walk, eta } = known;
  expect(ride()).toMatchObject({ order, walk, eta });

  const leave = live.look();
  await until(() => asked().every((calls, index) => calls > before[index]!));
  leave();
  boardPassenger(world, own);
  completeRide(world, own);
  await until(() => ride().ride?.status === 'COMPLETED');
  // The store stops until a screen shows the ride again.
  expect(ride().isLive).toBe(false);
  end();
});

test('a transfer that arrives while other screens are open is known before the passenger comes back', async () => {
  const { own, match, live, ride, until, close } = await openRide('PAGO_MOVIL');
  match();
  await until(() => ride().order?.status === 'PENDING');
  const end = live.followToEnd();
  close();
  payOrder(service.world, orderOfRide(service.world, own)!);
  await until(() => ride().order?.status === 'PAID').finally(end);
});

test('a finished trip is rated once, even if the answer is lost, and stays closed', async () => {
  const { own, match, actions, live, ride, left, until } = await openRide();
  match();
  boardPassenger(service.world, own);
  completeRide(service.world, own);
  await live.actions.refresh();
  await until(() => ride().dialogs.includes('rating'));
  live.actions.rate(4);
  service.faults.next(`${PATH}/${own.id}/rate`, { lostAnswer: true });
  await Promise.all([live.actions.submitRating(), live.actions.submitRating()]);
  expect(ride()).toMatchObject({ dialogs: [], ride: { driverRating: 4 } });

  const finished = ride().ride!;
  actions.returnToTravelMap();
  expect(left).toEqual(['home']);
  live.adoptRide(finished);
  expect(ride().ride).toBeNull();
  await live.actions.askRating(own.id);
  expect(ride().ride).toBeNull();

  // After a restart, the app doesn't know which trips were closed, but still hears of their
  // payment.
  const reopened = createLiveRide();
  const end = reopened.start();
  await until(() => reopened.store.getState().isLive);
  const path = `${PATH}/${own.id}`;
  const before = service.faults.calls(path);
  service.world.raise({ type: 'ride-changed', ride: own });
  await until(() => service.faults.calls(path) > before);
  await reopened.actions.readFavorites();
  expect(reopened.store.getState().ride).toBeNull();
  end();
});
