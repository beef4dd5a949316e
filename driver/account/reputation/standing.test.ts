import {
  hasPickupReports,
  type KnownReputation,
  numberText,
  ratingsText,
  requirementsOf,
  standingOf,
  tripShare,
} from './standing';

const TIERS = [10, 12, 14, 16, 18, 20].map((percent) => ({ percent, key: `T${percent}` }));
const known = (parts: object) => standingOf({ tiers: TIERS, ...parts } as KnownReputation);

test.each([
  [1234, '1.234'],
  [1200, '1.200'],
  [12.5, '12,5'],
  ['12', '—'],
  [undefined, '—'],
])('%p is shown as %s', (value, text) => expect(numberText(value)).toBe(text));

test.each([
  [20, 1],
  [16, 3],
  [10, 6],
  [15, 0],
  [undefined, 0],
])('a commission of %p is level %i', (commissionPercent, position) => {
  expect(known({ commissionPercent }).position).toBe(position);
});

test.each([
  [{ ratingCount: 1, ratingAverage: 5 }, '5.0', '1 valoración de pasajeros'],
  [{ ratingCount: 12, passengerRating: 4.56 }, '4.6', '12 valoraciones de pasajeros'],
  [{ ratingCount: 0, ratingAverage: 5 }, 'Sin datos', 'Aún sin valoraciones de pasajeros'],
  [{ ratingCount: 3, ratingAverage: '4.5' }, 'Sin datos', 'Aún sin valoraciones de pasajeros'],
])('the ratings %j give the score %s', (parts, score, text) => {
  const standing = known(parts);
  expect(standing.score).toBe(score);
  expect(ratingsText(standing)).toBe(text);
});

test.each([
  [{ completedJourneys: 9, reliabilityPct: 98.5 }, '98.5%'],
  [{ completedJourneys: 9, reliabilityPct: 98, isNew: true }, 'Sin datos'],
  [{ reliabilityPct: 98 }, 'Sin datos'],
])('the figures %j give the reliability %s', (parts, text) =>
  expect(known(parts).reliability).toBe(text),
);

test('a requirement is met only when the service says that nothing is missing', () => {
  const standing = known({ completedTrips: 620, ratingCount: 5, ratingAverage: 4.5 });
  const next = { key: 'T18', minTrips: 500, tripsRemaining: 0, scoreRemaining: 0 };
  const lines = requirementsOf(next, standing, undefined);
  expect(lines.map(({ value, done }) => [value, done])).toEqual([
    ['620 / 500', true],
    ['5 / —', false],
    ['4.5 / —', true],
    ['Sin datos / —', false],
    ['— / — días', false],
  ]);
});

test.each([
  [500, 120, 0.76],
  [500, 600, 0],
  [500, -10, 1],
  [0, 0, 0],
])(
  'with %i required trips and %i still to go, the bar is filled to %f',
  (minTrips, tripsRemaining, share) => {
    expect(tripShare({ minTrips, tripsRemaining })).toBeCloseTo(share);
  },
);

test('missed pickups are shown only to drivers who have some', () => {
  expect(hasPickupReports({ pickupReports: 0, pickupConfirmed: 0 })).toBe(false);
  expect(hasPickupReports({ pickupReports: 2 })).toBe(true);
});
