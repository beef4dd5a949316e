import type { JourneyCandidate } from '@/domain/journeys';
import type { OperationStop } from '@/driver/journey/readJourney';

import { bannerInstruction, distanceLabel, guidanceFromTurnByTurn, says } from './guidanceTexts';
import { mapPins, requestOfPin, sdkPolylinePoints } from './pins';

const candidate = (requestId: string, pickupEtaMinutes?: number, lat = 9.75) =>
  ({ requestId, pickupEtaMinutes, pickup: { lat, lng: -63.18, label: '' } }) as JourneyCandidate;
const stop = (id: string, status: string) =>
  ({ id, status, type: 'DROPOFF', lat: 9.76, lng: -63.18, label: 'Plaza' }) as OperationStop;

test('the nearest twelve passengers, the next stop and the requested stops have a pin', () => {
  const shown = {
    candidates: [
      candidate('unknown'),
      ...Array.from({ length: 12 }, (_, index) => candidate(`${12 - index}`, 12 - index)),
      candidate('nowhere', 0, NaN),
    ],
    stops: [stop('done', 'COMPLETED'), stop('next', 'PENDING'), stop('later', 'PENDING')],
    stopNotices: [{ id: 'asked', lat: 9.77, lng: -63.18, label: 'Ana' }],
    manualFull: false,
  };
  const ids = mapPins(shown).map(({ id }) => id);
  expect(ids).toEqual([
    ...Array.from({ length: 12 }, (_, index) => `kelto-candidate:${index + 1}`),
    'kelto-real-stop:next',
    'kelto-stop-notice:asked',
  ]);
  expect(ids.map(requestOfPin).filter(Boolean)).toHaveLength(12);
  expect(mapPins({ ...shown, manualFull: true })).toHaveLength(2);
});

test.each([
  [1000, 1000],
  [1500, 751],
  [1999, 1000],
])('a line of %d points is drawn with %d', (count, drawn) => {
  const line = Array.from({ length: count }, (_, index) => ({
    latitude: 9,
    longitude: index / 100,
  }));
  const points = sdkPolylinePoints([
    { latitude: 0, longitude: 0 },
    ...line.map((p) => ({ ...p, longitude: p.longitude - 60 })),
  ]);
  expect(points).toHaveLength(drawn);
  expect(points.at(-1)?.longitude).toBeCloseTo((count - 1) / 100 - 60);
});

test.each([
  [4, '10 m'],
  [15, '20 m'],
  [999, '1000 m'],
  [1000, '1.0 km'],
  [1260, '1.3 km'],
  [10_000, '10 km'],
  [0, ''],
  [-5, ''],
])('%d metres are shown as "%s"', (meters, text) => {
  expect(distanceLabel(meters)).toBe(text);
});

test.each([
  ['En la rotonda gira a la derecha', 'sync-outline'],
  ['Toma la salida de la izquierda', 'arrow-back-outline'],
  ['LLEGARÁS A TU DESTINO', 'location-outline'],
  ['', 'arrow-up-outline'],
])('"%s" gets the icon %s', (instruction, icon) => {
  const event = [{ currentStep: { instruction }, distanceToCurrentStepMeters: 80 }];
  expect(guidanceFromTurnByTurn(event)).toEqual({
    instruction: instruction || 'Sigue el recorrido marcado',
    distanceText: '80 m',
    icon,
  });
});

test('an event without a step gives no instruction', () => {
  expect(guidanceFromTurnByTurn([])).toBeNull();
  expect(guidanceFromTurnByTurn({ navInfo: { steps: [{ roadName: ' ' }] } })).not.toBeNull();
});

test.each([
  [{ id: 'a' }, 'Gira'],
  [{ kind: 'WAIT', reason: 'Espera.' }, 'Espera.'],
  [{ kind: 'WAIT', reason: '' }, 'Confirma la parada para continuar.'],
  [{ kind: 'END' }, 'Fin del trayecto. Selecciona el sentido de regreso.'],
  [null, 'Navegación suspendida: revisa el trayecto y la ubicación.'],
])('for %j the banner says "%s"', (plan, text) => {
  expect(bannerInstruction(plan, says('Gira'))).toBe(text);
});
