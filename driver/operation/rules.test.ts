import { encodePolyline } from '@/domain/geometry';
import type { JourneyCandidate, JourneyStop, UnitOperation } from '@/domain/journeys';
import type { StopChangeProposal } from '@/domain/rides';
import {
  motionFigures,
  nameAmongOthers,
  pickupsHere,
  seatFigures,
  stopChangePassengers,
} from '@/driver/journey/figures';
import { initials, shortNameOf } from '@/driver/journey/passengers';
import { readJourney, type SentJourney } from '@/driver/journey/readJourney';

import {
  canAct,
  hasReachedDirectionEnd,
  hindranceOf,
  isOffRoute,
  minutesTo,
  minutesToNextStop,
  proximityOf,
} from './gate';
import { createOperationStore, type OperationFix, type OperationState } from './state';
import { leavesByItself, lookOf, resolveToastMeta, speak } from './toast';
import { isAsking, offerInFront } from './view/mainRow';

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
  ['possible at walking speed with an accurate and recent position', { fix: fix() }, true],
  ['impossible if the position is a metre too inaccurate', { fix: fix({ accuracy: 66 }) }, false],
  ['impossible if the position is too old', { fix: fix({}, 45_000) }, false],
  ['impossible if the unit is slightly too fast', { fix: fix({ speed: 1.53 }) }, false],
  ['impossible if the speed is unknown', { fix: fix({ speed: undefined }) }, false],
  ['impossible if the accuracy is unknown', { fix: fix({ accuracy: undefined }) }, false],
  ['impossible without a connection', { fix: fix(), online: false }, false],
  ['impossible while an action is running', { fix: fix(), busy: true }, false],
])('dealing with passengers is %s', (_name, changes, expected) => {
  expect(canAct(state(changes))).toBe(expected);
});

test.each<[string, Partial<OperationState>, string | null]>([
  [
    'can take cash while standing still, even with an inaccurate position',
    { fix: fix({ accuracy: 2000 }) },
    null,
  ],
  ['can’t take cash while driving', { fix: fix({ speed: 1.53 }) }, 'Detente en un lugar seguro'],
  [
    'can’t take cash if the last position is too old',
    { fix: fix({}, 45_000) },
    'Espera la señal GPS',
  ],
  [
    'can’t take cash if the speed is unknown',
    { fix: fix({ speed: undefined }) },
    'Espera la señal GPS',
  ],
  ['can’t take cash without a connection', { fix: fix(), online: false }, 'Necesitas conexión'],
])('a driver %s', (_name, changes, expected) => {
  expect(hindranceOf(state(changes))).toBe(expected);
});

test('the distance to the next stop gives its label and the minutes until then', () => {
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

test('a driver reads the same minutes to a stop as its passenger, unless they are old', () => {
  // Its 3 km would take 11 minutes at the speed that is assumed for a slow vehicle.
  const stops = [stop({ id: 'subida', type: 'PICKUP', lat: 9.777, lng: -63.18, etaMinutes: 6 })];
  const journey = readJourney(sent({ stops }));
  const minutes = (changes: Partial<OperationState>) =>
    minutesToNextStop(state({ journey, fix: fix(), readAt: nowMs - 59_000, ...changes }));
  expect([minutes({}), minutes({ readAt: nowMs - 60_000 })]).toEqual([6, 11]);
  expect(minutes({ fix: null })).toBeNull();
});

test('two passengers with the same name can be told apart while both are on the journey', () => {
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
  // The initials on a seat leave out what tells the two apart.
  expect(['Ana (tel.\u00a00101)', 'Ana Rojas (Plaza Piar)'].map(initials)).toEqual(['A', 'AR']);
});

test.each<[string, Partial<StopChangeProposal>, boolean, boolean]>([
  ['comes before offers while it waits for an answer', {}, true, true],
  ['disappears once it has expired', { expiresAt: nowMs }, false, false],
  [
    'that failed after the driver accepted it stays visible, but doesn’t hold back offers',
    { status: 'REJECTED', isUnaffordable: true },
    true,
    false,
  ],
  ['disappears once the driver has refused it', { status: 'REJECTED' }, false, false],
])('a stop change %s', (_name, changes, ...expected) => {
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

test('a drop-off names its passenger as soon as there are two aboard', () => {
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

test('a short name is the first name, unless a namesake is there, too', () => {
  const names = [
    'María González',
    'María González',
    'María José Pérez',
    'María de la Paz Díaz',
    'Ana',
  ];
  const passengers = names.map((passengerName, id) => ({
    id: `${id}`,
    passengerName,
    passengerPhone: `041412380${id}5`,
    status: 'BOARDED' as const,
  }));
  const read = readJourney(sent({ passengers })).passengers;
  const shortNames = read.map((each) => shortNameOf(each, read));
  expect(shortNames).toEqual(['María 8005', 'María 8015', 'María José', 'María Paz', 'Ana']);
});

test('a pickup says how many people come, even if a private ride has more seats', () => {
  const nameOf = (partySize: number) => {
    const passenger = { id: '1', requestId: 'viaje', passengerName: 'Ana', seats: 4 };
    const passengers = [{ ...passenger, status: 'ASSIGNED' as const, request: { partySize } }];
    const stops = [stop({ id: 'subida', requestId: 'viaje', type: 'PICKUP' })];
    const journey = readJourney(sent({ passengers, stops }));
    return journey.nextStop && nameAmongOthers({ journey }, journey.nextStop);
  };
  expect([nameOf(1), nameOf(3)]).toEqual(['', 'Ana (3 personas)']);
});

test('only passengers who wait at the next stop count as waiting there', () => {
  const pickup = (id: string, lat: number, sequence: number) =>
    stop({ id, type: 'PICKUP', status: 'ARRIVED', lat, lng: -63.18, sequence });
  // The vehicle has left the last stop behind, where the passenger never was.
  const stops = [pickup('next', 9.75, 0), pickup('beside', 9.751, 1), pickup('behind', 9.74, 2)];
  const here = pickupsHere({ journey: readJourney(sent({ stops })) });
  expect(here.map(({ id }) => id)).toEqual(['next', 'beside']);
});

test('a flexible drop-off is never the next stop, even if the stop itself doesn’t say that it is one', () => {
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

test('seats are counted if the service doesn’t, and without a journey the unit’s capacity applies', () => {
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

test('the laps shown are those of the workday, not of the journey', () => {
  const keltoMotion = { version: 1, trustedSamples: 9, completedLaps: 3, totalMeters: 12_300 };
  const operation = { keltoMotion } as UnitOperation;
  const journey = readJourney(sent({ completedLaps: 1 }));
  expect(motionFigures(state({ operation, journey }))).toMatchObject({ laps: '3', km: '12.3' });
});

describe('the route', () => {
  // About 1,100 m of a street that runs east.
  const polyline = encodePolyline([
    { lat: 9.75, lng: -63.18 },
    { lat: 9.75, lng: -63.17 },
  ]);
  const journey = (changes: Partial<SentJourney> = {}) =>
    readJourney(sent({ plannedSegments: [{ polyline }], ...changes }));
  const north = (meters: number) => fix({ lat: 9.75 + meters / 111_195, lng: -63.175 });

  test.each<[string, Partial<OperationState>, boolean]>([
    ['isn’t off the route while it is near', { fix: north(545), journey: journey() }, false],
    ['is off the route if it is far away', { fix: north(560), journey: journey() }, true],
    [
      'isn’t off the route if its position is too inaccurate to tell',
      { fix: { ...north(560), accuracy: 900 }, journey: journey() },
      false,
    ],
    [
      'isn’t off the route while it is guided back',
      {
        fix: north(560),
        journey: journey({ navigationPlan: { kind: 'REJOIN' } as SentJourney['navigationPlan'] }),
      },
      false,
    ],
    [
      'isn’t off the route if the line is damaged',
      { fix: north(560), journey: journey({ plannedSegments: [{ polyline: '_x' }] }) },
      false,
    ],
  ])('a unit %s', (_name, changes, expected) => {
    expect(isOffRoute(state(changes))).toBe(expected);
  });

  test.each([
    [100, 190, true],
    [100, 210, false],
    [undefined, 340, true],
    [900, 540, true],
    [900, 560, false],
  ])(
    'with a zone radius of %p m, a unit %p m away has reached the end of its direction: %p',
    (radiusMeters, meters, expected) => {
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
    },
  );
});

test.each([
  ['No pudimos marcar la llegada. Espera.', 'danger', false],
  ['Pausa guardada. Se sincronizará al recuperar conexión.', 'success', true],
  ['Bajada registrada. Pago pendiente de revisión.', 'info', true],
  ['Unidad llena. Nuevas solicitudes pausadas.', 'warning', false],
  ['Pago de Esperanza M. confirmado por Kelto.', 'success', true],
  ['Hola', 'info', true],
])('"%s" looks like %s, and disappears by itself: %s', (text, tone, leaves) => {
  expect(resolveToastMeta(text).tone).toBe(tone);
  expect(leavesByItself({ text, from: 'action' })).toBe(leaves);
});

test('a refusal that is worded like good news looks like a failure, and stays', () => {
  const refusal = {
    text: 'Tu unidad no tiene un recorrido activo.',
    from: 'failedAction',
  } as const;
  expect(lookOf(refusal).tone).toBe('danger');
  expect(leavesByItself(refusal)).toBe(false);
});

test.each([
  ['action', 'way', false],
  ['action', 'look', false],
  ['action', 'map', true],
  ['action', 'action', true],
  ['failedAction', 'map', false],
  ['failedAction', 'action', true],
  ['look', 'map', true],
] as const)(
  'while a message from %s is shown, one from %s replaces it: %p',
  (first, second, isHeard) => {
    const store = createOperationStore('unidad');
    speak(store, first, 'Lo primero.');
    speak(store, second, 'Lo segundo.');
    expect(store.getState().toast?.text).toBe(isHeard ? 'Lo segundo.' : 'Lo primero.');
  },
);

test.each([
  ['waits while somebody who has just got on is paying', [0], 0, false],
  ['comes to the front once the vehicle has driven on without their cash', [0], 400, true],
  [
    'comes to the front at the next stop, too, if others have driven on without paying',
    [0, 400],
    400,
    true,
  ],
])('an offer %s', (_name, pickups, vehicle, isInFront) => {
  const at = (meters: number) => ({ lat: 9.75 + meters / 111_195, lng: -63.18 });
  const passengers = pickups.map((meters) => ({
    id: `${meters}`,
    status: 'BOARDED' as const,
    request: { paymentMethod: 'CASH', paymentStatus: 'DUE' } as const,
    paymentPickupStop: at(meters) as JourneyStop,
  }));
  const there = {
    ...createOperationStore('unidad').getState(),
    fix: fix(at(vehicle)),
    journey: readJourney(sent({ passengers })),
    candidates: [{ requestId: 'otra' } as JourneyCandidate],
    selectedCandidateId: 'otra',
  };
  expect(offerInFront(there) !== null).toBe(isInFront);
});
