import { encodePolyline } from '@/domain/geometry';
import type { JourneyStop, UnitOperation } from '@/domain/journeys';
import type { StopChangeProposal } from '@/domain/rides';
import {
  motionFigures,
  nameAmongOthers,
  pickupsHere,
  seatFigures,
  stopChangePassengers,
} from '@/driver/journey/figures';
import { initials } from '@/driver/journey/passengers';
import { readJourney, type SentJourney } from '@/driver/journey/readJourney';

import {
  canAct,
  hasReachedDirectionEnd,
  hindranceOf,
  isOffRoute,
  minutesTo,
  proximityOf,
} from './gate';
import { createOperationStore, type OperationFix, type OperationState } from './state';
import { leavesByItself, lookOf, resolveToastMeta, speak } from './toast';
import { isAsking } from './view/mainRow';

const nowMs = Date.parse('2026-01-05T12:00:00Z');
const fix = (changes: Partial<OperationFix> = {}, ageMs = 44_000): OperationFix => ({
  lat: 9.75,
  lng: -63.18,
  speed: 1.4,
  accuracy: 65,
  capturedAt: new Date(nowMs - ageMs).toISOString(),
  ...changes,
});
const state = (changes: Partial<OperationState>) =>
  ({
    nowMs,
    online: true,
    busy: false,
    operation: null,
    journey: null,
    ...changes,
  }) as OperationState;

test.each<[string, Partial<OperationState>, boolean]>([
  ['just slow, near and fresh enough', { fix: fix() }, true],
  ['a metre too vague', { fix: fix({ accuracy: 66 }) }, false],
  ['too old', { fix: fix({}, 45_000) }, false],
  ['a little too fast', { fix: fix({ speed: 1.53 }) }, false],
  ['without a speed', { fix: fix({ speed: undefined }) }, false],
  ['without an accuracy', { fix: fix({ accuracy: undefined }) }, false],
  ['without a connection', { fix: fix(), online: false }, false],
  ['while something runs', { fix: fix(), busy: true }, false],
])('the driver may deal with passengers: %s', (_name, changes, expected) => {
  expect(canAct(state(changes))).toBe(expected);
});

test.each<[string, Partial<OperationState>, string | null]>([
  ['stands, and the phone hardly knows where', { fix: fix({ accuracy: 2000 }) }, null],
  ['drives', { fix: fix({ speed: 1.53 }) }, 'Detente en un lugar seguro'],
  ['was seen too long ago', { fix: fix({}, 45_000) }, 'Espera la señal GPS'],
  ['tells no speed', { fix: fix({ speed: undefined }) }, 'Espera la señal GPS'],
  ['has no line', { fix: fix(), online: false }, 'Necesitas conexión'],
])('what keeps a driver from taking cash whose unit %s', (_name, changes, expected) => {
  expect(hindranceOf(state(changes))).toBe(expected);
});

test('how near the next stop is, and how long it takes', () => {
  expect([150, 151, 500, 501].map(proximityOf)).toEqual([
    'EN EL PUNTO',
    'MUY CERCA',
    'MUY CERCA',
    'EN CAMINO',
  ]);
  expect([minutesTo(3000, 10), minutesTo(150, 0), minutesTo(null, 0)]).toEqual([10, 1, null]);
});

const sent = (changes: Partial<SentJourney> = {}): SentJourney => ({
  id: 'viaje',
  status: 'ACTIVE',
  ...changes,
});
const stop = (changes: Partial<JourneyStop>): Partial<JourneyStop> => ({
  status: 'PENDING',
  lat: 9.7,
  lng: -63.1,
  ...changes,
});

test('two passengers of one name can be told apart for as long as both are there', () => {
  const namesOf = (status: 'ASSIGNED' | 'DROPPED') => {
    const both = { passengerName: 'Ana Rojas' };
    const passengers = [
      { ...both, requestId: 'una', status: 'ASSIGNED', passengerPhone: '0414-5550101' } as const,
      { ...both, requestId: 'otra', status, passengerPhone: '0424-5550199' },
    ];
    const stops = [stop({ id: 'subida', requestId: 'una', type: 'PICKUP' })];
    return readJourney(sent({ passengers, stops })).nextStop?.passengerName;
  };
  expect([namesOf('ASSIGNED'), namesOf('DROPPED')]).toEqual([
    'Ana Rojas (tel.\u00a00101)',
    'Ana Rojas',
  ]);
  // The initials that stand on a seat of the vehicle.
  expect(['Ana (tel.\u00a00101)', 'Ana Rojas (Plaza Piar)'].map(initials)).toEqual(['A', 'AR']);
});

test.each<[string, Partial<StopChangeProposal>, boolean, boolean]>([
  ['waits for an answer', {}, true, true],
  ['has run out', { expiresAt: nowMs }, false, false],
  [
    'came to nothing after the driver’s yes',
    { status: 'REJECTED', isUnaffordable: true },
    true,
    false,
  ],
  ['was refused', { status: 'REJECTED' }, false, false],
])('a wish for another stop that %s: told %s, before offers %s', (_name, changes, ...expected) => {
  const stopChange = {
    status: 'REQUESTED',
    expiresAt: nowMs + 1,
    ...changes,
  } as StopChangeProposal;
  const request = { quickTarget: { stopChange } };
  const passengers = [{ id: '1', requestId: 'viaje', status: 'BOARDED', request } as const];
  const journey = readJourney(sent({ passengers }));
  const day = state({ journey });
  expect([stopChangePassengers(day).length > 0, isAsking(day)]).toEqual(expected);
});

test('whose cash is due at a drop-off is said as soon as two sit in the vehicle', () => {
  const nameWith = (...others: string[]) => {
    const passengers = ['Ana', ...others].map((passengerName, id) => ({
      id: `${id}`,
      requestId: `${id}`,
      passengerName,
      status: 'BOARDED' as const,
    }));
    const stops = [stop({ id: 'bajada', requestId: '0', type: 'DROPOFF' })];
    const journey = readJourney(sent({ passengers, stops }));
    return journey.nextStop && nameAmongOthers({ journey }, journey.nextStop);
  };
  expect([nameWith(), nameWith('Luis')]).toEqual(['', 'Ana']);
});

test('only passengers who wait at the next stop count as waiting there', () => {
  const pickup = (id: string, lat: number, sequence: number) =>
    stop({ id, type: 'PICKUP', status: 'ARRIVED', lat, lng: -63.18, sequence });
  // The vehicle has left the last one behind, whose passenger was never there.
  const stops = [pickup('next', 9.75, 0), pickup('beside', 9.751, 1), pickup('behind', 9.74, 2)];
  const here = pickupsHere({ journey: readJourney(sent({ stops })) });
  expect(here.map(({ id }) => id)).toEqual(['next', 'beside']);
});

test('a free drop-off never stands before the true next stop, even when the stop does not say so', () => {
  const { nextStop, stops } = readJourney(
    sent({
      passengers: [
        { id: '1', requestId: 'libre', request: { quickTarget: { flexibleDropoff: true } } },
        { id: '2', requestId: 'fijo', passengerName: 'Ana' },
      ],
      stops: [
        stop({ id: 'bajada-libre', requestId: 'libre', type: 'DROPOFF', sequence: 0 }),
        stop({ id: 'subida-fijo', requestId: 'fijo', type: 'PICKUP', sequence: 1 }),
        stop({ id: 'de-nadie', requestId: 'otro', type: 'PICKUP', sequence: 2 }),
      ],
    }),
  );
  expect(nextStop).toMatchObject({ id: 'subida-fijo', passengerName: 'Ana' });
  expect(stops[2]).toMatchObject({ passengerName: 'Pasajero', label: 'Lugar de recogida Kelto' });
  expect(stops[2]).not.toHaveProperty('paymentStatus');
});

test('seats are counted when the service does not, and belong to the unit without a journey', () => {
  const passengers = [
    { id: '1', status: 'BOARDED' as const, seats: 2 },
    { id: '2', status: 'ASSIGNED' as const, seats: 0 },
    { id: '3', status: 'DROPPED' as const, seats: 3 },
  ];
  const journey = readJourney(sent({ passengers, seatCapacity: 5, seatsAvailable: 2 }));
  expect(seatFigures(state({ journey }))).toMatchObject({
    occupiedSeats: 2,
    reservedSeats: 1,
    physicalSeatsFree: 3,
    freeSeats: 2,
  });
  const operation = { unit: { capacity: 9 } } as UnitOperation;
  expect(seatFigures(state({ operation }))).toMatchObject({ capacity: 9, freeSeats: 9 });
});

test('the laps are those of the day, whatever the journey has counted', () => {
  const keltoMotion = { version: 1, trustedSamples: 9, completedLaps: 3, totalMeters: 12_300 };
  const operation = { keltoMotion } as UnitOperation;
  const journey = readJourney(sent({ completedLaps: 1 }));
  expect(motionFigures(state({ operation, journey }))).toMatchObject({ laps: '3', km: '12.3' });
});

describe('the way', () => {
  // About 1,100 m of a street that runs east.
  const polyline = encodePolyline([
    { lat: 9.75, lng: -63.18 },
    { lat: 9.75, lng: -63.17 },
  ]);
  const journey = (changes: Partial<SentJourney> = {}) =>
    readJourney(sent({ plannedSegments: [{ polyline }], ...changes }));
  const north = (meters: number) => fix({ lat: 9.75 + meters / 111_195, lng: -63.175 });

  test.each<[string, Partial<OperationState>, boolean]>([
    ['near it', { fix: north(545), journey: journey() }, false],
    ['far from it', { fix: north(560), journey: journey() }, true],
    [
      'perhaps, by a vague place',
      { fix: { ...north(560), accuracy: 900 }, journey: journey() },
      false,
    ],
    [
      'on the way back to it',
      {
        fix: north(560),
        journey: journey({ navigationPlan: { kind: 'REJOIN' } as SentJourney['navigationPlan'] }),
      },
      false,
    ],
    [
      'of a broken line',
      { fix: north(560), journey: journey({ plannedSegments: [{ polyline: '_x' }] }) },
      false,
    ],
  ])('off it: %s', (_name, changes, expected) => {
    expect(isOffRoute(state(changes))).toBe(expected);
  });

  test.each([
    [100, 190, true],
    [100, 210, false],
    [undefined, 340, true],
    [900, 540, true],
    [900, 560, false],
  ])('ends within reach: radius %p, %p m away', (radiusMeters, meters, expected) => {
    const targetZone = {
      centerLat: 9.75,
      centerLng: -63.175,
      radiusMeters,
    } as SentJourney['targetZone'];
    const operation = { gps: { healthy: true } } as UnitOperation;
    const there = state({ fix: north(meters), operation, journey: journey({ targetZone }) });
    expect(hasReachedDirectionEnd(there)).toBe(expected);
    const passengers = [{ id: '1', status: 'ASSIGNED' as const }];
    const taken = journey({ targetZone, passengers });
    expect(hasReachedDirectionEnd({ ...there, journey: taken })).toBe(false);
  });
});

test.each([
  ['No pudimos marcar la llegada. Espera.', 'danger', false],
  ['Pausa guardada. Se sincronizará al recuperar conexión.', 'success', true],
  ['Bajada registrada. Pago pendiente de revisión.', 'info', true],
  ['Unidad llena. Nuevas solicitudes pausadas.', 'warning', false],
  ['Hola', 'info', true],
])('%s: %s', (text, tone, leaves) => {
  expect(resolveToastMeta(text).tone).toBe(tone);
  expect(leavesByItself({ text, from: 'deed' })).toBe(leaves);
});

test('a refusal that is worded like good news looks like what it is, and stays', () => {
  const refusal = { text: 'Tu unidad no tiene un recorrido activo.', from: 'failedDeed' } as const;
  expect(lookOf(refusal).tone).toBe('danger');
  expect(leavesByItself(refusal)).toBe(false);
});

test.each([
  ['deed', 'way', false],
  ['deed', 'look', false],
  ['deed', 'map', true],
  ['deed', 'deed', true],
  ['failedDeed', 'map', false],
  ['failedDeed', 'deed', true],
  ['look', 'map', true],
] as const)('while a %s has the line of messages, a %s is heard: %p', (first, second, isHeard) => {
  const store = createOperationStore('unidad');
  speak(store, first, 'Lo primero.');
  speak(store, second, 'Lo segundo.');
  expect(store.getState().toast?.text).toBe(isHeard ? 'Lo segundo.' : 'Lo primero.');
});
