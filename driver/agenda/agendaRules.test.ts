/*
 * Checks the agenda's rules on plain reservation objects, without a screen or a service. The cases
 * share a builder for an accepted ride and one fixed day, so the results don't depend on the
 * clock.
 */
import type { DriverReservation } from '@/domain/reservations';

import {
  firstTab,
  listsOf,
  nextCommitment,
  priceOf,
  projectedIncome,
  settlementText,
  tabOnceTaken,
  termsOf,
} from './agendaRules';

/**
 * Changes replace whole top-level fields, so a given `fare` isn't merged with the default one. The
 * cast lets a case leave fields out or give one the wrong type.
 */
const ride = (changes: object = {}) =>
  ({
    id: 'r',
    mine: true,
    status: 'ACCEPTED',
    scheduledAt: '2026-03-02T15:00:00Z',
    fare: { totalUsd: 2 },
    ...changes,
  }) as DriverReservation;
/**
 * The default ride falls on this day, at 11:00 in Venezuela.
 */
const TODAY = '2026-03-02';

// Net amounts are in cents and fares in dollars: 160 gives $1.60, but 2 gives $2.00. A fare given
// as text counts as unknown.
test.each([
  [{ finance: { state: 'PROJECTED', projectedNetUsdCents: 160 } }, '$1.60', 'Neto estimado'],
  [{ finance: { state: 'PROJECTED' } }, '$2.00', 'Tarifa bruta'],
  [{ finance: { state: 'SETTLED', netUsdCents: 155 } }, '$1.55', 'Neto realizado'],
  [{ finance: { state: 'SETTLED' } }, '$2.00', 'Tarifa bruta'],
  [{ fare: { totalUsd: '2' } }, '—', 'Tarifa bruta'],
])('a ride with %j shows %s as "%s"', (changes, figure, caption) => {
  expect(priceOf(ride(changes))).toEqual([figure, caption]);
});

test('the expected income counts accepted reservations, and is unknown if one of them is', () => {
  const known = ride({ finance: { state: 'PROJECTED', projectedNetUsdCents: 160 } });
  // This and the next ride each break one condition for being counted, which leaves 160 + 160 =
  // 320 cents.
  const offer = { ...known, mine: false };
  const over = { ...known, status: 'COMPLETED' as const };
  expect(projectedIncome([])).toEqual({ total: '$0.00', count: 0 });
  expect(projectedIncome([known, known, offer, over])).toEqual({ total: '$3.20', count: 2 });
  expect(projectedIncome([known, ride({ finance: { state: 'PROJECTED' } })])).toEqual({
    total: '—',
    count: 2,
  });
});

test('the agenda opens at the first tab that has rides', () => {
  const later = ride({ scheduledAt: '2026-03-05T15:00:00Z' });
  const tabOf = (...rides: DriverReservation[]) => firstTab(listsOf(rides, TODAY));
  expect([tabOf(ride(), later), tabOf(later), tabOf()]).toEqual([null, 'UPCOMING', 'AVAILABLE']);
  expect(tabOnceTaken({ ...later, mine: false }, TODAY)).toBe('UPCOMING');
  expect(tabOnceTaken(ride({ mine: false }), TODAY)).toBe('TODAY');
  const sooner = ride();
  // The completed ride has the same time as `sooner`, so only its status rules it out.
  expect(nextCommitment([later, ride({ status: 'COMPLETED' }), sooner])).toBe(sooner);
});

test('an old reservation keeps its own conditions', () => {
  const old = ride({
    paymentMethod: 'USD_CASH',
    autoActivate: true,
    finance: { state: 'SETTLED', netUsdCents: 1, collectionChannel: 'DRIVER' },
  });
  // The rows for a series and for a replacement are empty here and drop out, which leaves four of
  // six.
  expect(termsOf(old)).toEqual([
    'Recogida en trayecto',
    'Efectivo · Reserva anterior',
    'Inicio automático · Reserva anterior',
    'Cobrado directamente',
  ]);
  expect(settlementText(ride())).toBe('');
});
