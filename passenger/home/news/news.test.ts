import type { CorridorAccess } from '@/domain/corridors';
import type { NextInterest, RideRequest } from '@/domain/rides';

import { FIRST_CHOICES } from '../state/choices';
import { arrival, inputs, NOW, ROUTE, unit } from '../state/fixtures';
import { homeState } from '../state/homeState';
import { createArrivalWatch } from './arrivalWatch';
import { alertText } from './nextAlertRules';
import { nextWatchThreshold } from './watchRules';

/** The home with one chosen vehicle that is `minutes` away. */
const at = (minutes: number | null, changes: Parameters<typeof inputs>[2] = {}) =>
  homeState(
    inputs([unit('a', -800)], [arrival('a', minutes, { lastSeenAt: unit('a', 0).lastSeenAt })], {
      choices: { ...FIRST_CHOICES, unitId: 'a' },
      ...changes,
    }),
  );

test('each threshold is announced once, and only while the minutes go down', () => {
  const told: (number | undefined)[] = [];
  for (const minutes of [7, 4, 4, 2, 6, 0, 0]) {
    const last = told.findLast((each) => each !== undefined);
    told.push(nextWatchThreshold(minutes, last));
  }
  expect(told).toEqual([undefined, 5, undefined, 3, undefined, 1, undefined]);
});

test('a watched vehicle is announced as it comes near, and forgotten when there is a ride or a new day', () => {
  const watch = createArrivalWatch();
  const message = () => watch.store.getState().message;
  watch.start(at(7), 'ana');
  watch.look(at(7), 'ana');
  expect(message()).toBe('Avisos de llegada activados · 5, 3 y 1 min.');
  watch.look(at(3, { isActive: false }), 'ana');
  expect(message()).toMatch(/activados/);
  watch.look(at(3), 'ana');
  expect(message()).toBe('A · Faltan aprox. 3 min. Prepárate para solicitar.');
  watch.look(at(0), 'ana');
  expect(message()).toBe('A · Cerca de tu acceso. Prepárate para solicitar.');

  const ride = { status: 'MATCHED' } as RideRequest;
  watch.look(at(0, { answers: { ride } as never }), 'ana');
  expect(watch.store.getState().watch).toBeNull();
  watch.start(at(7), 'ana');
  watch.look(at(7), 'luis');
  expect(watch.store.getState().watch).toBeNull();

  watch.start(at(7), 'ana');
  watch.look({ ...at(7), now: NOW + 20 * 3_600_000 }, 'ana');
  expect(watch.store.getState().watch).toBeNull();
});

const INTEREST: NextInterest = {
  routeId: ROUTE.id,
  targetZoneId: 'zona-juncal',
  lat: 9.75,
  lng: -63.18,
  seats: 2,
  comfort: 'ANY',
  expiresAt: NOW + 60_000,
  notified: true,
  unitId: 'a',
};

test('an alert only reports vehicles on its own trayecto and direction', () => {
  expect(alertText(at(3), INTEREST)).toBe('Hay un KELTO compatible · Ver disponibilidad');
  expect(alertText(at(3), { ...INTEREST, seats: 4 })).toBe(
    'Aviso enviado · revisa la disponibilidad',
  );
  const home = at(3);
  const access = { walkingMinutes: 5 } as CorridorAccess;
  const isFar = { ...home, shown: { ...home.shown, access, isOutsideCorridor: true } };
  expect(alertText(isFar, INTEREST)).toBe('Aviso enviado · revisa la disponibilidad');
  expect(alertText(at(3), { ...INTEREST, targetZoneId: 'zona-centro' })).toBe(
    'Aviso activo en otro sentido o trayecto',
  );
});

test('while the passenger’s place is unknown, an alert isn’t said to be for another trayecto', () => {
  const location = { status: 'denied', label: 'Permiso de ubicación pendiente' } as const;
  const elsewhere = { ...INTEREST, routeId: 'otra' };
  expect(alertText(at(3, { location }), elsewhere)).toBe(
    'Aviso enviado · revisa la disponibilidad',
  );
  expect(alertText(at(3, { location }), { ...elsewhere, notified: false })).toBe(
    'Buscando tu KELTO · sin reserva',
  );
});
