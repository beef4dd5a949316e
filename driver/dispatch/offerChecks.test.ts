/*
 * Checks the rules for accepting a single offer or a group, the countdown of an offer and the
 * cleaning of place names. Both tables vary a valid base case, so each row shows the effect of one
 * circumstance. The time is passed in, which makes the results independent of the real clock.
 */
import { placeLabel } from '@/driver/kit/placeLabel';

import {
  bundleAcceptanceIssue,
  candidateAcceptanceIssue,
  type Offer,
  type OfferedBundle,
  type SeatState,
} from './offerChecks';
import { offerSeconds } from './offerLabels';

const NOW = Date.parse('2026-01-05T10:00:00Z');
const at = (ms: number) => new Date(NOW + ms).toISOString();
/**
 * Needs two seats, one for each person, because `seatsToReserve` is missing.
 */
const offer: Offer = { requestId: 'r1', partySize: 2, expiresAt: at(60_000) };

// The last column is part of the expected sentence, or null if the offer can be accepted. An offer
// that ends exactly now, `at(0)`, has already expired. A `seatsToReserve` of 0 isn't replaced by
// the party of 2, since only a missing value falls back to it.
test.each<[string, Offer, SeatState, string | null]>([
  ['that fits can be accepted', offer, { seatsAvailable: 2 }, null],
  ['can be accepted if the unit’s free seats are unknown', { ...offer, partySize: 9 }, {}, null],
  ['without an id is refused', { ...offer, requestId: '  ' }, {}, 'identificador'],
  ['that has expired is refused', { ...offer, expiresAt: at(0) }, {}, 'venció'],
  [
    'that is no longer recommended is refused',
    { ...offer, recommendedUntil: at(-1) },
    {},
    'venció',
  ],
  ['for no seats is refused', { ...offer, seatsToReserve: 0 }, {}, 'cantidad válida'],
  ['for one and a half seats is refused', { ...offer, partySize: 1.5 }, {}, 'cantidad válida'],
  ['is refused while the unit is marked as full', offer, { manualFull: true }, 'llena'],
  [
    'for more seats than are free is refused',
    offer,
    { seatsAvailable: 1 },
    'El pasajero necesita 2 puestos, pero solo hay 1 disponible. Actualiza los cupos.',
  ],
  [
    'for a private ride is refused if a seat is already reserved',
    { ...offer, exclusiveRide: true },
    { reservedSeats: 1 },
    'privado',
  ],
])('an offer %s', (_, candidate, unit, issue) => {
  const found = candidateAcceptanceIssue(candidate, unit, NOW);
  if (issue === null) expect(found).toBeNull();
  else expect(found).toContain(issue);
});

/**
 * The two requests need 2 + 1 = 3 seats, exactly as many as are free.
 */
const bundle: OfferedBundle = {
  batchId: 'b1',
  expiresAt: at(60_000),
  seatsAvailable: 3,
  candidates: [offer, { ...offer, requestId: 'r2', partySize: 1 }],
};

// A recommendation of 4 seats exceeds the 3 free ones although the requests add up to 3. The
// unit's own figure takes precedence over the group's, so 2 free seats are too few.
test.each<[string, Partial<OfferedBundle>, SeatState, string | null]>([
  ['that fits can be accepted', {}, {}, null],
  ['without an id is refused', { batchId: null }, {}, 'ya no está disponible'],
  ['that has expired is refused', { expiresAt: at(-1) }, {}, 'recomendación venció'],
  ['without passengers is refused', { candidates: [] }, {}, 'solicitudes vigentes'],
  ['that contains a request twice is refused', { candidates: [offer, offer] }, {}, 'repetida'],
  ['that recommends more seats than are free is refused', { recommendedSeats: 4 }, {}, 'supera'],
  ['that no longer fits into the unit is refused', {}, { seatsAvailable: 2 }, 'supera'],
  [
    'of one private ride can be accepted',
    { candidates: [{ ...offer, exclusiveRide: true }] },
    {},
    null,
  ],
  [
    'of one private ride is refused while somebody is aboard',
    { candidates: [{ ...offer, exclusiveRide: true }] },
    { occupiedSeats: 1 },
    'no puede combinarse',
  ],
])('a group %s', (_, more, unit, issue) => {
  const found = bundleAcceptanceIssue({ ...bundle, ...more }, unit, NOW);
  if (issue === null) expect(found).toBeNull();
  else expect(found).toContain(issue);
});

test('an offer’s seconds are counted to the earlier of its two ends', () => {
  // 1.2 seconds are rounded up to 2.
  expect(offerSeconds({ expiresAt: at(1200) }, NOW)).toBe(2);
  // The earlier end passed 5 seconds ago, so the result is 0 and not 9 or -5.
  expect(offerSeconds({ expiresAt: at(-5000), recommendedUntil: at(9000) }, NOW)).toBe(0);
  expect(offerSeconds({}, NOW)).toBeNull();
});

test('place names are shown without plus codes', () => {
  expect(placeLabel('QRV7+2H, Plaza Bolívar')).toBe('Plaza Bolívar');
  // Nothing is left after the code, so a general name takes its place.
  expect(placeLabel('QRV7+2H, ')).toBe('Punto Kelto');
});
