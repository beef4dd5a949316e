import type { DriverReservation, ScheduledRide } from '@/domain/reservations';
import {
  frequencyLabel,
  scheduledStatus,
  type ScheduleTab,
  scheduleTab,
  visibleSchedules,
} from '@/domain/schedule';
import { instantOf } from '@/domain/venezuelaTime';
import { isNumber, usdText } from '@/driver/kit/formats';

/** What the driver's agenda reads off its reservations. Money that isn't known is a dash, never a zero. */

export const UNKNOWN = '—';

export type Lists = Record<ScheduleTab, DriverReservation[]>;

export function listsOf(rides: DriverReservation[], today: string): Lists {
  const list = (tab: ScheduleTab) => visibleSchedules(rides, tab, true, today);
  return {
    TODAY: list('TODAY'),
    UPCOMING: list('UPCOMING'),
    AVAILABLE: list('AVAILABLE'),
    HISTORY: list('HISTORY'),
  };
}

/** The tab for a driver who has asked for none: the first with rides, else the offers; null for today's. */
export function firstTab({ TODAY, UPCOMING }: Lists): ScheduleTab | null {
  if (TODAY.length > 0) return null;
  return UPCOMING.length > 0 ? 'UPCOMING' : 'AVAILABLE';
}

/** Where a reservation goes once it is this driver's. */
export const tabOnceTaken = (ride: DriverReservation, today: string): ScheduleTab =>
  scheduleTab({ ...ride, mine: true }, true, today) === 'TODAY' ? 'TODAY' : 'UPCOMING';

const PROMISED = new Set<ScheduledRide['status']>([
  'ACCEPTED',
  'ACTIVATED',
  'SEARCHING',
  'MATCHED',
  'PICKED_UP',
]);

/** What the promised rides will bring: one unknown part leaves the sum unknown. */
export function projectedIncome(rides: DriverReservation[]): { total: string; count: number } {
  const nets = rides
    .filter(
      ({ mine, status, finance }) => mine && PROMISED.has(status) && finance?.state === 'PROJECTED',
    )
    .map(({ finance }) => (finance?.state === 'PROJECTED' ? finance.projectedNetUsdCents : null));
  const total = nets.every(isNumber)
    ? usdText(nets.reduce<number>((sum, net) => sum + (net ?? 0), 0) / 100)
    : UNKNOWN;
  return { total, count: nets.length };
}

/** The promise that comes first. */
export const nextCommitment = (rides: DriverReservation[]): DriverReservation | undefined =>
  rides
    .filter(({ mine, status }) => mine && status === 'ACCEPTED')
    .sort((a, b) => instantOf(a.scheduledAt) - instantOf(b.scheduledAt))[0];

/** What a ride brings, as exactly as it is known. */
export function priceOf({ finance, fare }: DriverReservation): [figure: string, caption: string] {
  if (finance?.state === 'PROJECTED' && isNumber(finance.projectedNetUsdCents)) {
    return [usdText(finance.projectedNetUsdCents / 100), 'Neto estimado'];
  }
  if (finance?.state === 'SETTLED' && isNumber(finance.netUsdCents)) {
    return [usdText(finance.netUsdCents / 100), 'Neto realizado'];
  }
  return [isNumber(fare?.totalUsd) ? usdText(fare.totalUsd) : UNKNOWN, 'Tarifa bruta'];
}

export function statusText({ status, mine }: DriverReservation): string {
  if (status === 'PENDING' && !mine) return 'Disponible';
  if (status === 'ACCEPTED') return 'Comprometido';
  return scheduledStatus[status] ?? status;
}

export function settlementText({ finance }: DriverReservation): string {
  switch (finance?.state) {
    case 'SETTLED':
      return finance.collectionChannel === 'DRIVER'
        ? 'Cobrado directamente'
        : 'Liquidado por KELTO';
    case 'REVIEW':
      return 'Cierre pendiente de revisión';
    case 'NONE':
      return 'No genera liquidación';
    case 'PROJECTED':
      return 'Sin liquidar · No retirable';
    default:
      return '';
  }
}

/** What else a driver should know before saying yes, line by line. */
export function termsOf(ride: DriverReservation): string[] {
  const { seriesId, frequency, occurrenceNumber, occurrenceCount, paymentMethod } = ride;
  const payments: Partial<Record<string, string>> = {
    KELTO_BALANCE: 'Saldo KELTO · Liquidación al finalizar',
    USD_CASH: 'Efectivo · Reserva anterior',
  };
  return [
    ride.pickupMode === 'AUTO_DETOUR' ? 'Recogida en punto elegido' : 'Recogida en trayecto',
    seriesId
      ? `${frequencyLabel[frequency ?? 'ONCE']} · ${occurrenceNumber} de ${occurrenceCount} · Aceptación individual`
      : '',
    ride.fallbackOpenedAt ? 'Reserva en búsqueda de reemplazo' : '',
    payments[paymentMethod] ?? '',
    ride.autoActivate ? 'Inicio automático · Reserva anterior' : '',
    settlementText(ride),
  ].filter(Boolean);
}
