import type { QuoteOption, RideFare } from '@/domain/rides';

import { readPlannerParams } from './params';
import { coversTotal, currentKey, fareFigures, isQuoteValid } from './quoteFigures';
import { optionLabel } from './quoteWays';
import { createPlanStore, type PlanState } from './state';

const NOW = Date.parse('2026-03-02T12:00:00Z');
const FARE = {
  totalUsd: 3,
  exchangeRate: 40.5,
  corridorUsd: 2,
  pickupExtraUsd: 0.5,
  dropoffExtraUsd: 0.3,
  directExtraUsd: 1,
} as RideFare;

/** A plan with a price for these wishes. */
function quoted(wishes: Partial<PlanState> = {}): PlanState {
  const state = {
    ...createPlanStore(false, 'cuenta-pasajera').getState(),
    nowMs: NOW,
    destination: { latitude: 9.77, longitude: -63.19, label: 'Trabajo', address: 'Trabajo' },
    quote: {
      available: true,
      quoteId: 'cotizacion',
      fare: FARE,
      quote: { fare: FARE, expiresAt: new Date(NOW + 1000).toISOString(), pricingVersion: '1' },
      quickTarget: { unitId: 'u', journeyId: 'ida', targetZoneId: 'z', flexibleDropoff: false },
    },
    ...wishes,
  };
  return { ...state, quotedKey: currentKey(state) };
}

test.each([
  ['USD_CASH', '$3.00', '$0.50'],
  ['KELTO_BALANCE', '$3.00', '$0.50'],
  ['PAGO_MOVIL', 'Bs 121,50', 'Bs 20,25'],
  ['CASH', 'Bs 121,50', 'Bs 20,25'],
] as const)('a passenger who pays with %s sees a total of %s', (paymentMethod, total, pickup) => {
  const { totalText, part, otherExtra } = fareFigures(quoted({ paymentMethod }));
  expect([totalText, part(0.5), otherExtra]).toEqual([total, pickup, 0.2]);
});

test('a price is valid only for the wishes it was requested for, until it expires', () => {
  const aimedAt = (quickJourneyId: string) =>
    readPlannerParams({ quickUnitId: 'u', quickJourneyId, quickTargetZoneId: 'z' });
  expect(isQuoteValid(quoted())).toBe(true);
  expect(isQuoteValid(quoted({ params: aimedAt('ida') }))).toBe(true);
  expect(isQuoteValid(quoted({ params: aimedAt('vuelta') }))).toBe(false);
  expect(isQuoteValid({ ...quoted(), partySize: 2 })).toBe(false);
  expect(isQuoteValid({ ...quoted(), nowMs: NOW + 1000 })).toBe(false);
  expect(fareFigures({ ...quoted(), nowMs: NOW + 1000 }).totalText).toBe('—');
});

test('a balance covers a price if less than a tenth of a cent is missing', () => {
  expect(
    [5, 4.9995, 4.998, null].map((balance) =>
      coversTotal({ balanceUsd: balance, hasFreeRide: false }, 5),
    ),
  ).toEqual([true, true, false, false]);
});

test.each<[Partial<QuoteOption>, boolean, string]>([
  [{ walkDistanceMeters: 345, walkDurationMinutes: 5 }, true, '345 m · 5 min a pie · Sin recargo'],
  [{ detourMeters: 0, extraUsd: 0 }, false, 'Sobre el trayecto · Sin recargo'],
  [
    { detourMeters: 1250, detourMinutes: 3, extraUsd: 0.5 },
    false,
    '1.25 km adicionales · 3 min · +$0.50',
  ],
  [{ detourMeters: 900 }, false, '0.90 km adicionales · Por cotizar'],
])('an option shows its distance and its price: %j', (option, isOnFoot, text) => {
  expect(optionLabel({ available: true, ...option } as QuoteOption, isOnFoot)).toBe(text);
});
