import type { ActivityDashboard } from '@/domain/money';
import { OFFERED_PAYMENT_METHODS, type OfferedPaymentMethod } from '@/domain/tripPayment';
import { DAY_MS, dayStart, SHORT_MONTHS, venezuelaClock } from '@/domain/venezuelaTime';

import { sumOf, usd } from '../ledger/money';
import { rechargesOf } from '../orders/recharges';
import { dueSurcharge, ownCents } from '../rides/ride';
import type { Ride } from '../rides/ride';
import { ticketsOf } from '../support/tickets';
import { isRefund } from '../wallet/walletRecord';
import type { World } from '../world';
import { historyOf, tripEntry } from './history';
import { ownVes, tripKm } from './tripFigures';

const LABELS: Record<OfferedPaymentMethod, string> = {
  KELTO_BALANCE: 'Saldo Kelto',
  PAGO_MOVIL: 'Pago Móvil',
  CASH: 'Efectivo en bolívares',
  USD_CASH: 'Efectivo en dólares',
};
const LONGEST_DAYS = 365;
const WEEKDAYS = ['dom', 'lun', 'mar', 'mié', 'jue', 'vie', 'sáb'];

const isPaid = (ride: Ride) => ride.status === 'COMPLETED' && ride.paymentStatus === 'PAID';
const isOwed = (ride: Ride) =>
  ride.status === 'COMPLETED' &&
  (['PENDING', 'DUE', 'HELD'].includes(ride.paymentStatus) || dueSurcharge(ride) !== null);
const spentCents = (rides: readonly Ride[]) =>
  rides.filter(isPaid).reduce((sum, ride) => sum + ownCents(ride), 0);

/** Each ride counts as it was paid, not at today's exchange rate. */
const spentVes = (world: World, rides: readonly Ride[]) => {
  const amounts = rides.filter(isPaid).map((ride) => ownVes(world, ride));
  return Math.round(amounts.reduce((sum, amount) => sum + amount, 0) * 100) / 100;
};

/** A passenger's trips and payments in the last `days` days, including today. */
export function dashboardOf(world: World, accountId: string, days: number): ActivityDashboard {
  const now = world.clock.now();
  const since = dayStart(now, days - 1);
  const rides = world.ridesOfPassenger(accountId).filter(({ createdAt }) => createdAt >= since);
  const trips = rides.filter(({ status }) => status === 'COMPLETED');
  // Every period counts all unpaid trips. The longest one also lists those from before it.
  const owed = world.ridesOfPassenger(accountId).filter(isOwed);
  const older = days < LONGEST_DAYS ? [] : owed.filter(({ createdAt }) => createdAt < since);
  const spent = spentCents(trips);
  const paid = trips.filter((ride) => isPaid(ride) && !ride.isFree);
  const deposits = rechargesOf(world, accountId).filter(({ paidAt }) => (paidAt ?? 0) >= since);
  const refunds = world.ledger
    .entriesSince(`wallet/${accountId}`, since)
    .filter(({ id }) => isRefund(id));
  const tickets = ticketsOf(world, { accountId, mode: 'PASSENGER' });

  return {
    currentHistoryVersion: 2,
    incompleteSources: [],
    summary: {
      totalSpentUsd: usd(spent),
      totalSpentVes: spentVes(world, trips),
      trips: trips.length,
      averageFareUsd: usd(Math.round(spent / (paid.length || 1))),
      kilometers: Math.round(trips.reduce((sum, ride) => sum + tripKm(ride), 0) * 10) / 10,
      pendingPaymentCount: owed.length,
      paymentReviewCount: trips.filter(({ paymentStatus }) => paymentStatus === 'REVIEW').length,
      cancelledTrips: rides.filter((ride) => ride.endedAt && ride.status !== 'COMPLETED').length,
      totalDepositedUsd: usd(sumOf(deposits)),
      totalRefundedUsd: usd(sumOf(refunds)),
      openSupportCases: tickets.filter(({ status }) => !['RESOLVED', 'CLOSED'].includes(status))
        .length,
    },
    chart: columns(now, days).map(({ label, from, to }) => {
      const isIn = (time: number | null) => time !== null && time >= from && time < to;
      const ended = trips.filter(({ createdAt }) => isIn(createdAt));
      return {
        label,
        trips: ended.length,
        spentUsd: usd(spentCents(ended)),
        depositedUsd: usd(sumOf(deposits.filter(({ paidAt }) => isIn(paidAt)))),
      };
    }),
    paymentBreakdown: OFFERED_PAYMENT_METHODS.map((way) => {
      const paidSo = trips.filter(({ paymentMethod }) => paymentMethod === way);
      return {
        method: way === 'KELTO_BALANCE' ? 'WALLET' : way,
        label: LABELS[way],
        trips: paidSo.length,
        spentUsd: usd(spentCents(paidSo)),
      };
    }),
    history: [
      ...historyOf(world, accountId, since),
      ...older.sort((a, b) => b.createdAt - a.createdAt).map((ride) => tripEntry(world, ride)),
    ],
  };
}

interface Column {
  label: string;
  from: number;
  to: number;
}

/**
 * The columns of the chart, oldest first: days for a week, weeks for a month, and months for longer
 * periods.
 */
export function columns(now: number, days: number): Column[] {
  const start = dayStart(now, days - 1);
  const end = dayStart(now) + DAY_MS;
  const list: Column[] = [];
  for (let from = start; from < end; from = list.at(-1)?.to ?? end) {
    const clock = venezuelaClock(from);
    const month = (SHORT_MONTHS[clock.getUTCMonth()] ?? '').replace('.', '');
    if (days <= 7) {
      list.push({ label: WEEKDAYS[clock.getUTCDay()] ?? '', from, to: from + DAY_MS });
    } else if (days <= 31) {
      const to = Math.min(from + 7 * DAY_MS, end);
      list.push({ label: `${clock.getUTCDate()} ${month}`, from, to });
    } else {
      const next = Date.UTC(clock.getUTCFullYear(), clock.getUTCMonth() + 1, 1);
      const to = Math.min(from + (next - clock.getTime()), end);
      list.push({ label: month, from, to });
    }
  }
  return list;
}
