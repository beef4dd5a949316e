import type { PassengerReservation } from '@/domain/reservations';

import {
  balanceIn,
  type BookingRules,
  deskOf,
  reservationsIn,
  rulesIn,
  validFare,
} from './records';
import {
  adjustTime,
  bookingOf,
  datesOf,
  firstWishes,
  neededCents,
  owedCents,
  pickupModeOf,
  previewRequest,
  sameTrip,
  savedPoint,
  validPoint,
  type Wishes,
  wishesKey,
  withinRules,
} from './wishes';

const RULES: BookingRules = {
  enabled: true,
  balancePayment: true,
  daily: true,
  weekly: true,
  monthly: true,
  fallback: true,
  maxDays: 30,
  maxSeats: 4,
};
const NOW = Date.parse('2026-03-02T12:00:00Z');
const wish = (changes: Partial<Wishes> = {}): Wishes => ({ ...firstWishes(NOW), ...changes });

test.each([
  ['00:10', -15, '00:00'],
  ['23:50', 15, '23:59'],
  ['7:05', 15, '07:20'],
  ['7:5', 15, '06:45'],
  ['25:00', 15, '06:45'],
  ['', -15, '06:15'],
])('%s moved by %i minutes is %s', (time, minutes, moved) => {
  expect(adjustTime(time, minutes)).toBe(moved);
});

test.each([{ maxSeats: 5 }, { maxDays: 0 }, { maxDays: 30.5 }, { enabled: 'true' }])(
  'rules with %j are rejected',
  (changes) => {
    expect(() => rulesIn({ ...RULES, ...changes })).toThrow(
      'Configuración de reservas incompatible',
    );
  },
);

test('when the rules change, an open wizard drops what they no longer offer', () => {
  const wishes = wish({ frequency: 'CUSTOM_WEEKLY', partySize: 4, fallbackAllowed: true });
  expect(withinRules(wishes, { ...RULES, weekly: false, maxSeats: 2, fallback: false })).toEqual({
    ...wishes,
    frequency: 'ONCE',
    partySize: 2,
    fallbackAllowed: false,
  });
});

test('a balance is in whole cents, and anything else is an error, not an empty balance', () => {
  const read = (balanceUsd: unknown) => balanceIn({ wallet: { balanceUsd } } as never);
  expect([read(12.34), read(0), read('3.5')]).toEqual([1234, 0, 350]);
  for (const value of ['', null, -1, 'abc', undefined]) {
    expect(() => read(value)).toThrow('No se pudo verificar tu saldo KELTO.');
  }
});

test('a price is only valid with all of its parts', () => {
  const fare = { totalUsd: 1, corridorUsd: 1, pickupExtraUsd: 0, dropoffExtraUsd: 0 };
  expect(validFare(fare)).toBe(true);
  expect(validFare({ ...fare, breakdownKnown: false, pickupExtraUsd: null as never })).toBe(false);
  expect(validFare(undefined)).toBe(false);
});

test('points are strings that name a place on earth', () => {
  expect([
    validPoint('9.7', '-63.18'),
    validPoint(' ', '1'),
    validPoint('91', '0'),
    validPoint('0', '180.5'),
  ]).toEqual([true, false, false, false]);
});

test('a trip has the chosen start and destination, even if it is booked again', () => {
  const [from, to] = [
    { lat: '9.75', lng: '-63.17', label: 'Casa' },
    { lat: '9.78', lng: '-63.2', label: 'Trabajo' },
  ];
  expect(previewRequest(wish({ origin: from, destination: to }), 'Maturín', 'then')).toMatchObject({
    originLat: 9.75,
    originLng: -63.17,
    destinationLat: 9.78,
    destinationLng: -63.2,
  });
  const route = { originLat: 9.75, originLng: -63.17, destinationLat: 9.78, destinationLng: -63.2 };
  const ride = { route, originLabel: 'Casa', destinationLabel: 'Trabajo', partySize: 1 };
  expect(sameTrip(ride as PassengerReservation, RULES)).toMatchObject({
    origin: from,
    destination: to,
  });
  const saved = { id: 'casa', label: 'Mi casa', address: 'Casa', lat: 9.75, lng: -63.17 } as const;
  expect(savedPoint({ ...saved, kind: 'HOME' })).toEqual(from);
});

test('ten rides need ten times the price of one, in whole cents', () => {
  expect(neededCents({ fare: { totalUsd: 1.15 } }, 10)).toBe(1150);
  const fromToday = { fare: { totalUsd: 0.83 }, laterFareUsd: 0.75 };
  expect([0, 1, 2, 3].map((free) => owedCents(fromToday, 3, free))).toEqual([233, 150, 75, 0]);
});

test('a quote is valid for exactly these wishes and rules', () => {
  const key = wishesKey(wish(), 'Maturín', RULES);
  expect(wishesKey(wish(), 'Maturín', { ...RULES })).toBe(key);
  for (const other of [
    wishesKey(wish({ time: '07:00' }), 'Maturín', RULES),
    wishesKey(wish({ weekdays: [2, 1] }), 'Maturín', RULES),
    wishesKey(wish(), 'Caripito', RULES),
    wishesKey(wish(), 'Maturín', { ...RULES, minMinutes: 10 }),
  ]) {
    expect(other).not.toBe(key);
  }
});

test('a vehicle makes a detour to the pickup only for a party of four', () => {
  expect(pickupModeOf(wish({ partySize: 4, pickupChoice: 'AUTO_DETOUR' }))).toBe('AUTO_DETOUR');
  expect(pickupModeOf(wish({ partySize: 3, pickupChoice: 'AUTO_DETOUR' }))).toBe('WALK_TO_PICKUP');
});

test('the dates depend on the current time, and an empty count is no series', () => {
  const daily = wish({ frequency: 'DAILY', count: '3' });
  expect(datesOf(daily, RULES, NOW)).toEqual([
    '2026-03-03T10:30:00.000Z',
    '2026-03-04T10:30:00.000Z',
    '2026-03-05T10:30:00.000Z',
  ]);
  expect(() => datesOf({ ...daily, count: '' }, RULES, NOW)).toThrow('Elige entre 2 y 30 viajes');
  expect(() => datesOf(daily, RULES, NOW + 86_400_000)).toThrow('Programa entre');
});

test('a booking contains the driver and the weekdays only where they matter', () => {
  const plain = bookingOf(wish({ driverId: 'ana' }), 'q', 'then');
  expect(plain).not.toHaveProperty('driverId');
  expect(plain).not.toHaveProperty('weekdays');
  expect(plain).toMatchObject({ occurrenceCount: 1, autoActivate: false });
  const series = wish({ preference: 'DRIVER', driverId: 'ana', frequency: 'CUSTOM_WEEKLY' });
  expect(bookingOf(series, 'q', 'then')).toMatchObject({
    driverId: 'ana',
    weekdays: [1, 2, 3, 4, 5],
    occurrenceCount: 2,
  });
});

test('each part of the agenda can fail by itself', () => {
  const ok = (value: unknown) => ({ status: 'fulfilled', value }) as const;
  const failed = { status: 'rejected', reason: new Error('Sin conexión') } as const;
  const ride = { id: 'r', fare: { totalUsd: '7.5' } } as unknown as PassengerReservation;
  const rows = [ride, { id: 'no fare' }, { fare: { totalUsd: 1 } }];
  const drivers = [
    { id: 'a', approved: true },
    { id: 'b', approved: false },
  ];
  const full = deskOf([ok(rows), ok(drivers), ok(RULES)]);
  expect(full).toEqual({
    rides: [ride],
    listError: '',
    favorites: [{ id: 'a', approved: true }],
    rules: RULES,
    lastRules: RULES,
    notice: '',
  });
  expect(deskOf([ok({}), failed, ok(RULES)], full)).toMatchObject({
    rides: [ride],
    listError: 'Respuesta de reservas inválida',
    favorites: [],
    notice: expect.stringContaining('No se pudieron cargar favoritos'),
  });
  expect(deskOf([failed, failed, failed], full)).toMatchObject({
    rides: [ride],
    listError: 'Sin conexión',
    rules: null,
    lastRules: RULES,
    notice: 'Sin conexión',
  });
  expect(reservationsIn([{ id: 'x', fare: { totalUsd: 'abc' } }])).toEqual([]);
});
