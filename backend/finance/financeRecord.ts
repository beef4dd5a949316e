import type { DriverFinance, FinanceMovement } from '@/domain/finance';
import { dayStart } from '@/domain/venezuelaTime';

import type { Account } from '../accounts/account';
import { iso } from '../clock';
import { ridesOfDriver, standingOf } from '../drivers/standing';
import type { Entry } from '../ledger/ledger';
import { EXCHANGE_RATE, usd, ves } from '../ledger/money';
import type { World } from '../world';
import { creditOf } from './credit';
import { breakdown, earningOf, gross, net } from './earnings';
import { movementOf } from './movements';
import { isComplete, payoutsOf } from './payouts';

const MOST_MOVEMENTS = 20;

/** All that a driver earned and owes, as their account with Kelto tells it. */
export function financeRecord(world: World, { id, driver }: Account): DriverFinance {
  const now = world.clock.now();
  const entries = world.ledger.entriesOf(`driver/${id}`);
  const position = world.ledger.balance(`driver/${id}`);
  const available = Math.max(0, position);
  const debt = Math.max(0, -position);
  const earnings = entries.flatMap((entry) => earningOf(world, entry) ?? []);
  const since = (daysAgo: number) => {
    const start = dayStart(now, daysAgo);
    return earnings.filter(({ at }) => at >= start);
  };
  const periods = { today: since(0), week: since(6), month: since(29) };
  const trips = ridesOfDriver(world, id).filter(({ status }) => status === 'COMPLETED');
  const tripsSince = (daysAgo: number) =>
    trips.filter(({ endedAt }) => (endedAt ?? 0) >= dayStart(now, daysAgo)).length;
  const payouts = payoutsOf(world, id);
  const isPaid = ({ paidAt }: { paidAt: number | null }) => paidAt !== null;
  const { payout } = driver ?? {};

  return {
    availableForLiquidationUsd: usd(available),
    availableForLiquidationVes: ves(available),
    walletPositionUsd: usd(position),
    pendingLiquidationUsd: usd(sum(payouts.filter((each) => !isPaid(each)))),
    totalPaidUsd: usd(sum(payouts.filter(isPaid))),
    amountDueToKeltoUsd: usd(debt),
    amountDueToKeltoVes: ves(debt),
    exchangeRate: EXCHANGE_RATE,
    averageFareUsd: usd(Math.round(gross(earnings) / (earnings.length || 1))),
    reportGeneratedAt: iso(now),
    earnings: {
      todayUsd: usd(net(periods.today)),
      weekUsd: usd(net(periods.week)),
      monthUsd: usd(net(periods.month)),
      lifetimeUsd: usd(net(earnings)),
    },
    earningsBreakdown: {
      today: breakdown(periods.today),
      week: breakdown(periods.week),
      month: breakdown(periods.month),
    },
    passages: { today: tripsSince(0), month: tripsSince(29) },
    commission: commission(world, id),
    financialPolicy: creditOf(world, id),
    liquidationPolicy: {
      daysLabel: 'Lunes · Miércoles · Viernes',
      officeHours: 'Horario de oficina',
    },
    movements: latestMovements(world, entries),
    liquidations: payouts.map(({ id: payoutId, cents, createdAt, paidAt }) => ({
      id: payoutId,
      status: paidAt ? 'PAID' : 'PENDING',
      amountUsd: usd(cents),
      amountVes: ves(cents),
      createdAt: iso(createdAt),
      updatedAt: iso(paidAt ?? createdAt),
      ...(paidAt && { paidAt: iso(paidAt), paymentReference: String(paidAt).slice(-8) }),
    })),
    payout: {
      complete: isComplete(payout),
      bankCode: payout?.bankCode ?? '',
      phone: payout?.phone ?? '',
      holderName: payout?.holderName ?? '',
      documentId: payout?.documentId ?? '',
    },
  };
}

/** Newest first, also where something was booked later than it happened. */
function latestMovements(world: World, entries: readonly Entry[]): FinanceMovement[] {
  const rows: FinanceMovement[] = [];
  for (const entry of entries.toReversed().toSorted((a, b) => b.at - a.at)) {
    const row = movementOf(world, entry);
    if (row) rows.push(row);
    if (rows.length === MOST_MOVEMENTS) break;
  }
  return rows;
}

const sum = (list: readonly { cents: number }[]) =>
  list.reduce((total, { cents }) => total + cents, 0);
function commission(world: World, driverId: string): DriverFinance['commission'] {
  const { level, nextLevel, ratingAverage, completedTrips } = standingOf(world, driverId);
  return {
    percent: level.percent,
    minimumPercent: 10,
    label: level.label,
    levelKey: level.key,
    score: ratingAverage,
    completedTrips,
    ...(nextLevel && {
      nextTier: {
        key: nextLevel.key,
        label: nextLevel.label,
        commissionPercent: nextLevel.percent,
        minTrips: nextLevel.minTrips,
        minScore: nextLevel.minScore,
        debtLimitUsd: nextLevel.debtLimitUsd,
      },
    }),
  };
}
