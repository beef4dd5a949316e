import { encodePolyline } from '@/domain/geometry';
import { km, motionSummary } from '@/driver/journey/motionTexts';
import type { WorkZone } from '@/driver/journey/workZones';

import { directionDemand, rankTrayectosByCoverage, trayectoSelectionPolicy } from './coverage';
import { trayectoDirectionChoices, workZoneForTrayecto } from './directions';
import { decodePolyline, officialRouteColor, polylineDistanceKm } from './lines';
import { type Trayecto, trayectoDisplayEndpoints, trayectoLabel } from './trayectos';

const ENDS = [
  { lat: 9.7431, lng: -63.1779 },
  { lat: 9.7893, lng: -63.2014 },
];
const trayecto = (code: string, more: Partial<Trayecto> = {}): Trayecto => ({
  id: `trayecto-${code}`,
  code,
  name: 'Centro → Tipuro',
  origin: 'Centro',
  destination: 'Tipuro',
  color: '#18A653',
  polyline: encodePolyline(ENDS),
  approximateDistanceKm: 5.7,
  ...more,
});

const zone = (id: string, more: Partial<WorkZone> = {}): WorkZone => ({
  id,
  code: id,
  name: id,
  enabled: true,
  remote: true,
  corridorId: 'corridor',
  ...more,
});
const pairOf = (code: string, there: Partial<WorkZone> = {}, back: Partial<WorkZone> = {}) => {
  const own = { authorizedRouteId: `trayecto-${code}`, corridorId: code };
  return [
    zone(`${code}-there`, { ...own, authorizedDirection: 'OUTBOUND', ...there }),
    zone(`${code}-back`, { ...own, authorizedDirection: 'RETURN', ...back }),
  ];
};

test('a line is decoded to its original points, and a damaged one ends early', () => {
  const line = encodePolyline(ENDS);
  expect(decodePolyline(line)).toEqual(
    ENDS.map(({ lat, lng }) => ({ latitude: lat, longitude: lng })),
  );
  expect(decodePolyline(line.slice(0, -1))).toHaveLength(1);
  expect(decodePolyline(undefined)).toEqual([]);
  expect(polylineDistanceKm(line)).toBe(5.7);
  expect(polylineDistanceKm(encodePolyline(ENDS.slice(1)))).toBeNull();
});

test.each([
  ['Centro → Tipuro', 'Centro', 'Tipuro'],
  ['Boquerón - Las Cocuizas', 'Boquerón', 'Las Cocuizas'],
  ['QRV7+2H → Tipuro', 'A', 'B'],
  ['Sin flecha', 'A', 'B'],
  ['Uno → Dos → Tres', 'A', 'B'],
])('%s goes from %s to %s', (name, origin, destination) => {
  const ends = trayectoDisplayEndpoints({ name, origin: 'A', destination: 'B' });
  expect(ends).toEqual({ origin, destination });
});

test('a trayecto is named by its code and its places', () => {
  expect(trayectoLabel(trayecto('T-01'))).toBe('T-01 · Centro → Tipuro');
  expect(trayectoLabel({ name: 'Circuito' })).toBe('Circuito');
  expect(trayectoLabel(null)).toBe('Trayecto por elegir');
});

describe('the directions of a trayecto', () => {
  const ids = (zones: WorkZone[]) =>
    trayectoDirectionChoices(trayecto('T'), zones).map(({ zone: found }) => found?.id ?? null);

  test('are its two authorised zones', () => {
    expect(ids([...pairOf('X'), ...pairOf('T')])).toEqual(['T-there', 'T-back']);
  });

  test.each([
    ['two zones have the same direction', [...pairOf('T'), ...pairOf('T', { id: 'second' })]],
    ['they belong to two corridors', pairOf('T', { corridorId: 'other' })],
    ['one is missing', pairOf('T').slice(1)],
  ])('can’t be driven when %s', (_, zones) => {
    expect(ids(zones)).toEqual([null, null]);
  });

  test('are found by place, or else by name, if the zones don’t say their trayecto', () => {
    const near = ({ lat, lng }: { lat: number; lng: number }) => ({
      centerLat: lat,
      centerLng: lng,
    });
    const [start, end] = ENDS as [(typeof ENDS)[0], (typeof ENDS)[0]];
    expect(ids([zone('one', near(start)), zone('two', near(end))])).toEqual(['two', 'one']);
    expect(ids([zone('a', { name: 'CENTRO' }), zone('b', { name: 'Típuro norte' })])).toEqual([
      'b',
      'a',
    ]);
    expect(workZoneForTrayecto(trayecto('T'), [zone('a', { name: 'Juanico' })])).toBeNull();
  });
});

describe('the demand', () => {
  const lacking = { waitingSeats: 3, interestSeats: 2, availableSeatsNeeded: 4 };
  const quiet = { waitingSeats: 0, interestSeats: 0, availableSeatsNeeded: 0 };

  test('is converted into vehicles of the usual size', () => {
    expect(directionDemand(zone('z', lacking))).toMatchObject({
      known: true,
      deficit: 4,
      vehiclesNeeded: 1,
      priorityScore: 200,
    });
    expect(directionDemand(zone('z', { ...lacking, interestSeats: undefined }))).toMatchObject({
      known: false,
      deficit: 0,
    });
  });

  test.each([
    ['Faltan 1 · 4 puestos', lacking, quiet],
    ['Sin demanda', quiet, quiet],
    ['Demanda por verificar', {}, quiet],
    ['Demanda cubierta', { ...lacking, availableSeatsNeeded: 0 }, quiet],
    [
      'Oferta adicional',
      { ...lacking, availableSeatsNeeded: 0, availableSeats: 6 },
      { ...quiet, availableSeats: 0 },
    ],
  ])('is shown as "%s"', (label, there, back) => {
    const [row] = rankTrayectosByCoverage([trayecto('T')], pairOf('T', there, back));
    expect(row?.label).toBe(label);
  });

  test('sorts the trayectos, but is only a recommendation', () => {
    const zones = [
      ...pairOf('B2', quiet, quiet),
      ...pairOf('A1', quiet, quiet),
      ...pairOf('C3', quiet, lacking),
    ];
    const trayectos = ['B2', 'A1', 'C3'].map((code) => trayecto(code));
    const policy = trayectoSelectionPolicy({ id: 'trayecto-B2' }, trayectos, zones);
    expect(policy.ranking.map(({ trayecto: { code } }) => code)).toEqual(['C3', 'A1', 'B2']);
    expect(policy.recommended?.zone?.id).toBe('C3-back');
    expect(policy.allowed).toBe(true);
    expect(trayectoSelectionPolicy(null, trayectos, zones).allowed).toBe(false);
    expect(trayectoSelectionPolicy({ id: 'trayecto-B2' }, trayectos, zones.slice(1)).allowed).toBe(
      false,
    );
  });
});

test('an invalid route colour is replaced', () => {
  expect(officialRouteColor('#1a2B3c')).toBe('#1a2B3c');
  expect(officialRouteColor('#abc')).toBe('#246BFD');
});

test('a measured drive is shown in laps and kilometres', () => {
  const stats = { version: 1, trustedSamples: 9, completedLaps: 1, totalMeters: 12_300 } as const;
  expect(motionSummary(stats)).toBe('1 vuelta · 12.3 km');
  expect(motionSummary({ ...stats, trustedSamples: 0 })).toBe('Midiendo recorrido GPS');
  expect(km(-5)).toBe('0.0 km');
});
