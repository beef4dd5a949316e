/*
 * Taps notifications on a driver's phone in three situations: signed out, with the app in the
 * background, and with the app closed. The first and the last are handed straight to the phone,
 * while the second comes from a ride that the test matches in the service's own data. Each tap
 * must lead to the screen that belongs to the notification, for the passenger or for the driver.
 */
import { createRide, matchRide } from '@/backend/rides/rides';
import { sampleRide } from '@/backend/seeds/sampleRide';
import { signIn as signInElsewhere } from '@/backend/testing/people';
import type { Unit } from '@/backend/units/unit';
import { startUnit } from '@/backend/units/units';

import { journey, PASSWORD } from './journey';
import { signIn } from './signIn';

const MATCHED = 'Tu Kelto va en camino';
const ASSIGNED = 'Pasajero asignado';

journey(
  'a tapped notification opens its screen, whatever the app is doing',
  async ({ open, service }) => {
    const phone = await open('driver', '/login');
    const { app, page, hand } = phone;
    const tap = (title: string) => app.getByRole('button', { name: title }).click();
    await hand('notifications', 'setPermission', 'granted');
    await hand('location', 'setPermission', 'granted', 'denied');

    // First, signed out: the notification's screen opens after the sign-in.
    await hand('app', 'leave');
    const data = { type: 'RIDE_MATCHED', targetMode: 'PASSENGER' };
    await hand('notifications', 'receive', { title: MATCHED, body: '', data });
    await tap(MATCHED);
    // Start listening before the sign-in. The response may come before the screen has opened, and
    // a later listener would miss it.
    const registered = page.waitForResponse('**/client/push-token');
    await signIn(phone, 'mixta@example.com', PASSWORD);
    await app.waitForURL('**/passenger/routes?view=live');
    await registered;

    // Then, with the app in the background and a notification from the service itself.
    await app.getByRole('tab', { name: 'Saldo' }).click();
    // The live view must be left first. Otherwise the wait for its address after the next tap
    // would be over at once and prove nothing.
    await app.waitForURL('**/passenger/wallet');
    await hand('app', 'leave');
    const { world } = service;
    const unit = world.units.get('unidad-sinfoto') as Unit;
    // The unit is started before the ride is created and matched to it. The match is what makes
    // the service send its notification.
    startUnit(world, unit, unit.routeId ?? '', { lat: 9.75, lng: -63.17 });
    matchRide(world, createRide(world, 'cuenta-mixta', sampleRide()), unit);
    const marked = page.waitForResponse('**/client/notifications/*/read');
    await tap(MATCHED);
    await app.waitForURL('**/passenger/routes?view=live');
    await marked;
    const { call } = await signInElsewhere(service, 'mixta');
    const { data: rows } = await call('GET', '/client/notifications');
    // Exactly one entry is expected, since the notification handed to the phone earlier never
    // passed through the service. `readAt` shows that the tap has marked this one as read.
    expect(rows).toEqual([expect.objectContaining({ title: MATCHED, readAt: expect.any(String) })]);

    await hand('app', 'close');
    const assigned = { type: 'PASSENGER_ASSIGNED', targetMode: 'DRIVER', unitId: 'unidad-mixta' };
    await hand('notifications', 'receive', { title: ASSIGNED, body: '', data: assigned });
    await tap(ASSIGNED);
    // The end of the pattern leaves room for further parameters, but the unit has to be the one
    // from the notification.
    await app.waitForURL('**/operation?unitId=unidad-mixta*');
  },
);
