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

/**
 * What the driver's agenda shows about its reservations. An unknown amount is a dash, never a zero.
 */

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

/**
 * The tab for a driver who hasn't asked for one: the upcoming rides, or else the offers. Null if
 * there are rides today, so that today's tab stays.
 */
export function firstTab({ TODAY, UPCOMING }: Lists): ScheduleTab | null {
  if (TODAY.length > 0) return null;
  return UPCOMING.length > 0 ? 'UPCOMING' : 'AVAILABLE';
}

/** The tab in which a reservation appears once this driver has accepted it. */
export const tabOnceTaken = (ride: DriverReservation, today: string): ScheduleTab =>
  scheduleTab({ ...ride, mine: true }, true, today) === 'TODAY' ? 'TODAY' : 'UPCOMING';

const PROMISED = new Set<ScheduledRide['status']>([
  'ACCEPTED',
  'ACTIVATED',
  'SEARCHING',
  'MATCHED',
  'PICKED_UP',
]);

/** The expected income from accepted reservations. If one amount is unknown, so is the total. */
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

/** The next reservation that the driver has accepted. */
export const nextCommitment = (rides: DriverReservation[]): DriverReservation | undefined =>
  rides
    .filter(({ mine, status }) => mine && status === 'ACCEPTED')
    .sort((a, b) => instantOf(a.scheduledAt) - instantOf(b.scheduledAt))[0];

/** What the driver earns from a ride: the net amount if it's known, or else the gross fare. */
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

/** The other conditions of a reservation, one per row. */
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
