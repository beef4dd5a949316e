import type { DirectionsRoute } from '@/domain/directions';
import type { QuickTarget } from '@/domain/rides';

import type { PlannerStage } from '../stage';
import { stageHeadline, stagePillText } from './stageTexts';

const way = (meters: number, seconds: number) =>
  ({
    legs: [{ distance: { value: meters }, duration: { value: seconds } }],
  }) as unknown as DirectionsRoute;
const facts = (stage: PlannerStage, quickTarget: Partial<QuickTarget> = {}) => ({
  stage,
  ride: { quickTarget: quickTarget as QuickTarget },
  isWalking: false,
  isAtMeetingPoint: false,
  metersToMeetingPoint: 0,
});
const eta = { km: 1.24, minutes: 3 };
const walking = { isWalking: true, metersToMeetingPoint: 410 };
const there = { isWalking: true, isAtMeetingPoint: true };

test.each([
  [facts('SEARCHING', { automaticSelection: true, unitId: 'u1' }), 'Buscando tu KELTO'],
  [facts('SEARCHING', { unitId: 'u1' }), 'Esperando al conductor'],
  [{ ...facts('SEARCHING'), isForVehicle: true }, 'Esperando al conductor'],
  [facts('SEARCHING'), 'Buscando tu Kelto'],
  [{ ...facts('MATCHED'), ...there }, 'Estás en el trayecto'],
  [{ ...facts('MATCHED'), ...walking }, 'Camina al punto seguro del trayecto'],
  [{ ...facts('DRIVER_ARRIVED'), ...there }, 'Tu Kelto llegó'],
  [facts('READY'), '¿A dónde vas?'],
])('the headline fits the ride’s stage (%#)', (given, title) => {
  expect(stageHeadline(given).title).toBe(title);
});

test.each([
  [{ ...facts('MATCHED'), ...there, eta }, 'Tu Kelto llega en 3 min'],
  [{ ...facts('MATCHED'), ...there }, 'Espera aquí a tu Kelto'],
  [{ ...facts('MATCHED'), ...walking, eta }, '6 min caminando · 410 m'],
  [{ ...facts('MATCHED'), ...walking, walkingRoute: way(1240, 930) }, '16 min caminando · 1.2 km'],
  [{ ...facts('DRIVER_NEAR'), eta }, '3 min hasta recogerte · 1.2 km'],
  [{ ...facts('DRIVER_NEAR'), eta: { km: 0, minutes: 1 } }, '1 min hasta recogerte'],
  [{ ...facts('DRIVER_ARRIVED'), eta, drivingRoute: way(900, 61) }, '0.9 km · 2 min aprox.'],
  [facts('SEARCHING', { unitId: 'u1' }), 'Esperando confirmación'],
  [
    { ...facts('IN_PROGRESS', { flexibleDropoff: true }), inTripRoute: way(900, 90) },
    'En trayecto · avisa tu parada',
  ],
  [{ ...facts('IN_PROGRESS'), inTripRoute: way(900, 90) }, '2 min · 0.9 km para tu bajada'],
  [facts('NEAR_DESTINATION'), 'En ruta hacia tu bajada'],
  [
    { ...facts('READY'), routeCode: 'MT-01', drivingRoute: way(1, 1) },
    'MT-01 · trayecto compatible',
  ],
  [facts('READY'), 'Trayecto estimado'],
])('the map says what the passenger needs to know next (%#)', (given, text) => {
  expect(stagePillText(given)).toBe(text);
});
