/*
 * Plays through what `clearShownNotices` removes and keeps, with a simulated phone and a simulated
 * service. Each test reserves a ride, lets a message arrive while the app is in the background,
 * and brings the app to the front, which starts the clearing. It then changes the reservation or
 * the account and returns to the app once more to see whether the message is still there.
 */
import { waitFor } from '@testing-library/react-native';

import { activateReservation } from '@/backend/reservations/activation';
import { book, cancelReservation } from '@/backend/reservations/booking';
import { acceptReservation } from '@/backend/reservations/commitment';
import type { Reservation } from '@/backend/reservations/reservation';
import { matchRide } from '@/backend/rides/rides';
import { sampleRide } from '@/backend/seeds/sampleRide';
import { startUnit } from '@/backend/units/units';
import { appStateControls } from '@/device/app-state/index.simulated';
import {
  notifications,
  notificationsControls as phone,
} from '@/device/notifications/index.simulated';
import { promiseTag, reservationTag } from '@/domain/messages';
import { serviceInTests } from '@/testing/serviceInTests';
import { signInAs } from '@/testing/signInAs';

import { clearShownNotices } from './shownNotices';

const MINUTE = 60_000;
const service = serviceInTests();
/**
 * Does nothing until a test starts the clearing, so `afterEach` also works if a test fails before
 * that. Without the call, the timer and the subscription would run on into the next test.
 */
let stopClearing = () => {};
afterEach(() => stopClearing());

/** A reservation in 20 minutes, which a driver has accepted. */
function reserve(): Reservation {
  const { world, clock } = service;
  const passenger = world.accounts.get('cuenta-pasajera')!;
  const [reservation] = book(
    world,
    passenger,
    { id: 'cotizacion', wishes: sampleRide() },
    {
      scheduledAt: clock.now() + 20 * MINUTE,
      preference: 'ANY',
      frequency: 'ONCE',
      occurrenceCount: 1,
      fallbackAllowed: true,
    },
  );
  // The message in the driver's test depends on this account: only reservations that are the
  // driver's own count as settled.
  const driver = world.accounts.get('cuenta-conductor')!;
  acceptReservation(world, reservation!, driver, world.units.get('unidad-conductor-1')!);
  return reservation!;
}

/** Opens the app by its icon, and waits until it has checked the reservations, too. */
async function open() {
  // With a message to keep, a clearing calls `removeShown` twice: first for everything that isn't
  // kept, then for what the service reports as outdated, even if that list is empty. Waiting for
  // the second call keeps a test from passing before the service has answered. `mockClear` drops
  // the calls of an earlier `open`.
  const removed = jest.spyOn(notifications, 'removeShown').mockClear();
  comeBack();
  await waitFor(() => expect(removed).toHaveBeenCalledTimes(2));
}
function comeBack() {
  // Nothing is cleared in the background; the return to active does it.
  appStateControls.set('background');
  appStateControls.set('active');
}
const bodies = () => phone.shown().map(({ body }) => body);

// The 50 minutes follow the 10 that the test lets pass, so the clock then stands 40 minutes after
// the reserved time. In the last case the tag belongs to the first account, so the second one
// keeps nothing.
test.each<[string, (reservation: Reservation) => unknown]>([
  ['activates the ride', (reservation) => activateReservation(service.world, reservation)],
  ['cancels it', (reservation) => cancelReservation(service.world, reservation)],
  ['misses it', () => service.clock.advance(50 * MINUTE)],
  ['signs out, and somebody else signs in', () => signInAs('mixta@example.com')],
])('the call to activate a reserved ride stays until the passenger %s', async (_end, end) => {
  phone.setPermission('granted');
  notifications.presentInForeground();
  await signInAs('pasajera@example.com');
  const reservation = reserve();
  await service.clock.advance(10 * MINUTE);
  // `clearShownNotices` clears at once if the app is active. In the background it only subscribes,
  // so the first clearing is the one in `open`.
  appStateControls.set('background');
  stopClearing = clearShownNotices();

  const tag = reservationTag(reservation.passengerId, reservation.id);
  const receive = (body: string) => phone.receive({ title: 'Kelto', body, tag, data: { tag } });
  receive('Actívalo para que te recojan.');
  // Has no tag, so the first clearing removes it.
  phone.receive({ title: 'Kelto', body: 'Tu bajada está cerca.' });
  await open();
  expect(bodies()).toEqual(['Actívalo para que te recojan.']);
  // The next one arrives while the app is open, and replaces it.
  receive('Actívalo ya o no te recogerán.');
  await open();
  expect(bodies()).toEqual(['Actívalo ya o no te recogerán.']);

  await end(reservation);
  // Not `open`: after a change of account nothing is kept, and `clearShown` runs instead of the
  // two calls that `open` waits for.
  comeBack();
  await waitFor(() => expect(bodies()).toEqual([]));
});

// A cancelled ride isn't among the settled states, because the driver can't read about the
// cancellation elsewhere. A matched one is, since the operation screen shows its passenger.
test.each<[string, number, (reservation: Reservation) => unknown]>([
  ['stays after the passenger has cancelled', 1, (ride) => cancelReservation(service.world, ride)],
  ['is gone once the driver has accepted the ride', 0, acceptRequest],
])('a driver’s message about a reserved ride %s', async (_end, left, end) => {
  phone.setPermission('granted');
  notifications.presentInForeground();
  await signInAs('conductor@example.com');
  const reservation = reserve();
  await service.clock.advance(10 * MINUTE);
  appStateControls.set('background');
  stopClearing = clearShownNotices();
  const tag = promiseTag('cuenta-conductor', reservation.id);
  phone.receive({ title: 'Tu viaje reservado', body: '', tag, data: { tag } });
  await open();
  // The message must survive while the ride is only reserved, or its absence at the end would
  // prove nothing.
  expect(phone.shown()).toHaveLength(1);
  await end(reservation);
  await open();
  expect(phone.shown()).toHaveLength(left);
});

async function acceptRequest(reservation: Reservation) {
  const { world, clock } = service;
  const unit = world.units.get('unidad-conductor-1')!;
  // The unit runs on the route of the reservation, so that it can be matched with the ride.
  startUnit(world, unit, reservation.wishes.routeId, { lat: 9.75, lng: -63.17 });
  activateReservation(world, reservation);
  matchRide(world, world.rides.get(reservation.rideId)!, unit);
  // This is 11 minutes after the booking and still 9 before the reserved time.
  await clock.advance(MINUTE);
}
