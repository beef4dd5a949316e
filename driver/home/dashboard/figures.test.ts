import type { DirectionDemand } from '@/driver/dispatch/trayectos/coverage';

import { coverageReading, demandReading, gpsSignal, seatsReading } from './figures';

const demand = (figures: Partial<DirectionDemand>): DirectionDemand => ({
  known: true,
  waitingSeats: 0,
  interestSeats: 0,
  total: 0,
  deficit: 0,
  vehiclesNeeded: 0,
  priorityScore: 0,
  ...figures,
});
const words = ({ value, valueText, caption, tone }: ReturnType<typeof demandReading>) =>
  `${value} ${valueText} ${caption} ${tone}`;

test.each<[Partial<DirectionDemand>, string, string]>([
  [{ known: false, total: 3 }, '0 — por verificar idle', '0 — por verificar idle'],
  [{}, '0 0 sin demanda idle', '0 — sin demanda idle'],
  [{ total: 4 }, '0 4 cubierta good', '100 100% 4/4 puestos good'],
  [
    { total: 6, deficit: 2, vehiclesNeeded: 1 },
    '52 6 2 pendientes warn',
    '67 67% 4/6 puestos warn',
  ],
  [{ total: 9, deficit: 9, vehiclesNeeded: 3 }, '100 9 9 pendientes hot', '0 0% 0/9 puestos hot'],
])('demand and coverage of %j', (figures, expectedDemand, expectedCoverage) => {
  expect(words(demandReading(demand(figures)))).toBe(expectedDemand);
  expect(words(coverageReading(demand(figures)))).toBe(expectedCoverage);
});

test.each([
  [0, 0, false, '0 4 4 libres good'],
  [4, 3, false, '75 1 1 libre warn'],
  [6, 9, false, '100 0 0 libres hot'],
  [6, 1, true, '17 LLENO sin cupos hot'],
])('seats of %d with %d taken', (capacity, occupancy, isMarkedFull, expected) => {
  expect(words(seatsReading({ capacity, occupancy }, isMarkedFull))).toBe(expected);
});

const NOW = Date.parse('2026-12-23T12:01:31Z');

test.each([
  [{ lat: 9.7, lng: -63.1, lastSeenAt: '2026-12-23T12:00:01Z' }, 'Activo'],
  [{ lat: 9.7, lng: -63.1, lastSeenAt: '2026-12-23T12:00:00Z' }, 'Débil'],
  [{ lat: 9.7, lng: -63.1, lastSeenAt: null }, 'Débil'],
  [{ lat: null, lng: -63.1, lastSeenAt: '2026-12-23T12:01:30Z' }, 'Revisar'],
])('the signal of %j', (unit, expected) => {
  expect(gpsSignal(unit, NOW)).toBe(expected);
});
