import { placeLabel } from '@/driver/kit/placeLabel';

import {
  bundleAcceptanceIssue,
  candidateAcceptanceIssue,
  type Offer,
  type OfferedBundle,
  type SeatState,
} from './offerChecks';
import { offerSeconds, officialRouteColor } from './offerLabels';

const NOW = Date.parse('2026-01-05T10:00:00Z');
const at = (ms: number) => new Date(NOW + ms).toISOString();
const offer: Offer = { requestId: 'r1', partySize: 2, expiresAt: at(60_000) };

test.each<[string, Offer, SeatState, string | null]>([
  ['that fits', offer, { seatsAvailable: 2 }, null],
  ['for a unit without figures', { ...offer, partySize: 9 }, {}, null],
  ['without an id', { ...offer, requestId: '  ' }, {}, 'identificador'],
  ['whose end has come', { ...offer, expiresAt: at(0) }, {}, 'venció'],
  ['no longer recommended', { ...offer, recommendedUntil: at(-1) }, {}, 'venció'],
  ['for no seat', { ...offer, seatsToReserve: 0 }, {}, 'cantidad válida'],
  ['for a part of a seat', { ...offer, partySize: 1.5 }, {}, 'cantidad válida'],
  ['for a full unit', offer, { manualFull: true }, 'llena'],
  [
    'for more seats than are free',
    offer,
    { seatsAvailable: 1 },
    'El pasajero necesita 2 puestos, pero solo hay 1 disponible. Actualiza los cupos.',
  ],
  [
    'private, with a seat reserved',
    { ...offer, exclusiveRide: true },
    { reservedSeats: 1 },
    'privado',
  ],
])('an offer %s', (_, candidate, unit, issue) => {
  const found = candidateAcceptanceIssue(candidate, unit, NOW);
  if (issue === null) expect(found).toBeNull();
  else expect(found).toContain(issue);
});

const bundle: OfferedBundle = {
  batchId: 'b1',
  expiresAt: at(60_000),
  seatsAvailable: 3,
  candidates: [offer, { ...offer, requestId: 'r2', partySize: 1 }],
};

test.each<[string, Partial<OfferedBundle>, SeatState, string | null]>([
  ['that fits', {}, {}, null],
  ['without an id', { batchId: null }, {}, 'ya no está disponible'],
  ['whose end has come', { expiresAt: at(-1) }, {}, 'recomendación venció'],
  ['of nobody', { candidates: [] }, {}, 'solicitudes vigentes'],
  ['with one request twice', { candidates: [offer, offer] }, {}, 'repetida'],
  ['that recommends more than is free', { recommendedSeats: 4 }, {}, 'supera'],
  ['too large for the unit as it is now', {}, { seatsAvailable: 2 }, 'supera'],
  ['of one private ride', { candidates: [{ ...offer, exclusiveRide: true }] }, {}, null],
  [
    'of one private ride, with somebody aboard',
    { candidates: [{ ...offer, exclusiveRide: true }] },
    { occupiedSeats: 1 },
    'no puede combinarse',
  ],
])('a group %s', (_, more, unit, issue) => {
  const found = bundleAcceptanceIssue({ ...bundle, ...more }, unit, NOW);
  if (issue === null) expect(found).toBeNull();
  else expect(found).toContain(issue);
});

test('the seconds of an offer run to its earlier end', () => {
  expect(offerSeconds({ expiresAt: at(1200) }, NOW)).toBe(2);
  expect(offerSeconds({ expiresAt: at(-5000), recommendedUntil: at(9000) }, NOW)).toBe(0);
  expect(offerSeconds({}, NOW)).toBeNull();
});

test('texts of an offer stand without what nobody reads', () => {
  expect(placeLabel('QRV7+2H, Plaza Bolívar')).toBe('Plaza Bolívar');
  expect(placeLabel('QRV7+2H, ')).toBe('Punto Kelto');
  expect(officialRouteColor('#1a2B3c')).toBe('#1a2B3c');
  expect(officialRouteColor('#abc')).toBe('#246BFD');
});
