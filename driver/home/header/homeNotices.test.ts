import type { DriverReservation } from '@/domain/reservations';

import { homeCreditNotice, homeDemandCaption, nextHomeReservation } from './homeNotices';

const NOW = Date.parse('2026-12-22T20:00:00Z');
const HOUR_MS = 3_600_000;
const ride = (id: string, inMs: number, changes: Partial<DriverReservation> = {}) => ({
  id,
  mine: true,
  status: 'ACCEPTED' as const,
  scheduledAt: new Date(NOW + inMs).toISOString(),
  ...changes,
});

test('the next reservation is the driver’s own first one within the hour', () => {
  const next = (...rides: ReturnType<typeof ride>[]) => nextHomeReservation(rides, NOW)?.id;
  expect(next(ride('later', HOUR_MS), ride('first', 60_000))).toBe('first');
  expect(next(ride('at the hour', HOUR_MS))).toBe('at the hour');
  expect(next(ride('past it', HOUR_MS + 1))).toBeUndefined();
  expect(next(ride('begun', -1))).toBeUndefined();
  expect(next(ride('offer', 0, { mine: false }))).toBeUndefined();
  expect(next(ride('open', 0, { status: 'PENDING' }))).toBeUndefined();
});

const policy = { limitUsd: 30, remainingCreditUsd: -3, warning: true };

test.each([
  [{ ...policy, suspended: true }, 12.5, false, 'Deuda $12.50 · Límite $30.00', 'Pagar'],
  [{ ...policy, suspended: true }, 0, false, 'Deuda $0.00 · Límite $30.00', 'Ver'],
  [{ ...policy, receivingBlocked: true }, 12.5, false, 'Margen $0.00 de $30.00', 'Pagar'],
  [policy, 12.5, true, 'Consulta pendiente de actualizar', 'Ver'],
])(
  'with the policy %p, a debt of %p and stale data %p, the notice says %p and offers %p',
  (given, due, isStale, detail, action) => {
    expect(homeCreditNotice(given, due, isStale)).toMatchObject({ detail, action });
  },
);

test('there is no credit notice without a limit, a margin or a reason', () => {
  expect(homeCreditNotice({ ...policy, limitUsd: 0 }, 5)).toBeNull();
  expect(homeCreditNotice({ limitUsd: 30, suspended: true }, 5)).toBeNull();
  expect(homeCreditNotice({ ...policy, warning: false }, 5)).toBeNull();
});

test('an outdated notice shows the last known state, and still blocks', () => {
  expect(homeCreditNotice({ ...policy, suspended: true }, 5, true)).toMatchObject({
    title: 'Último estado: operación suspendida por deuda',
    blocked: true,
    payable: true,
  });
});

const demand = {
  known: true,
  waitingSeats: 0,
  interestSeats: 0,
  total: 0,
  deficit: 0,
  vehiclesNeeded: 0,
  priorityScore: 0,
};
test.each([
  [{ known: false, waitingSeats: 3 }, 'Demanda por verificar'],
  [{ waitingSeats: 1 }, '1 puesto solicitado'],
  [{ deficit: 3, vehiclesNeeded: 2 }, 'Faltan 2 unidades'],
  [{ total: 4 }, 'Demanda cubierta'],
  [{}, 'Sin demanda'],
])('the demand %p reads %p', (changes, caption) => {
  expect(homeDemandCaption({ ...demand, ...changes })).toBe(caption);
});
