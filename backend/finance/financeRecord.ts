import type { DriverFinance, FinanceMovement } from '@/domain/finance';
import { dayStart } from '@/domain/venezuelaTime';

import type { Account } from '../accounts/account';
import { iso } from '../clock';
import { tripsOfDays } from '../drivers/career';
import { standingOf } from '../drivers/standing';
import { sumOf, usd, ves } from '../ledger/money';
import type { World } from '../world';
import { creditOf } from './credit';
import { breakdown, earningOf, lifetimeOf, net } from './earnings';
import { movementOf } from './movements';
import { isComplete, payoutsOf } from './payouts';

const MOST_MOVEMENTS = 20;
/** How many days before today these periods begin. */
const WEEK = 6;
const MONTH = 29;

/** Everything that a driver has earned and owes, for their finance page. */
export function financeRecord(world: World, { id, driver }: Account): DriverFinance {
  const { exchangeRate } = world;
  const now = world.clock.now();
  const position = world.ledger.balance(`driver/${id}`);
  const available = Math.max(0, position);
  const debt = Math.max(0, -position);
  const recent = world.ledger
    .entriesSince(`driver/${id}`, dayStart(now, MONTH))
    .flatMap((entry) => earningOf(world, entry) ?? []);
  const since = (daysAgo: number) => {
    const start = dayStart(now, daysAgo);
    return recent.filter(({ at }) => at >= start);
  };
  const periods = { today: since(0), week: since(WEEK), month: recent };
  const lifetime = lifetimeOf(world, id);
  const payouts = payoutsOf(world, id);
  const isPaid = ({ paidAt }: { paidAt: number | null }) => paidAt !== null;
  const { payout } = driver ?? {};

  return {
    availableForLiquidationUsd: usd(available),
    availableForLiquidationVes: ves(available, exchangeRate),
    walletPositionUsd: usd(position),
    pendingLiquidationUsd: usd(sumOf(payouts.filter((each) => !isPaid(each)))),
    totalPaidUsd: usd(sumOf(payouts.filter(isPaid))),
    amountDueToKeltoUsd: usd(debt),
    amountDueToKeltoVes: ves(debt, exchangeRate),
    exchangeRate,
    averageFareUsd: usd(Math.round(lifetime.grossCents / (lifetime.count || 1))),
    reportGeneratedAt: iso(now),
    earnings: {
      todayUsd: usd(net(periods.today)),
      weekUsd: usd(net(periods.week)),
      monthUsd: usd(net(periods.month)),
      lifetimeUsd: usd(lifetime.netCents),
    },
    earningsBreakdown: {
      today: breakdown(periods.today),
      week: breakdown(periods.week),
      month: breakdown(periods.month),
    },
    passages: {
      today: tripsOfDays(world, id, 0).length,
      month: tripsOfDays(world, id, MONTH).length,
    },
    commission: commission(world, id),
    financialPolicy: creditOf(world, id),
    liquidationPolicy: {
      daysLabel: 'Lunes · Miércoles · Viernes',
      officeHours: 'Horario de oficina',
    },
    movements: latestMovements(world, id),
    liquidations: payouts.map(
      ({ id: payoutId, cents, createdAt, paidAt, reference, exchangeRate: rate }) => ({
        id: payoutId,
        status: paidAt ? 'PAID' : 'PENDING',
        amountUsd: usd(cents),
        amountVes: ves(cents, rate),
        createdAt: iso(createdAt),
        updatedAt: iso(paidAt ?? createdAt),
        ...(paidAt && { paidAt: iso(paidAt) }),
        ...(reference && { paymentReference: reference }),
      }),
    ),
    payout: {
      complete: isComplete(payout),
      bankCode: payout?.bankCode ?? '',
      phone: payout?.phone ?? '',
      holderName: payout?.holderName ?? '',
      documentId: payout?.documentId ?? '',
    },
  };
}

/** Newest first. */
function latestMovements(world: World, driverId: string): FinanceMovement[] {
  const rows: FinanceMovement[] = [];
  const entries = world.ledger.entriesOf(`driver/${driverId}`);
  for (let index = entries.length - 1; index >= 0; index -= 1) {
    const entry = entries[index];
    const row = entry && movementOf(world, entry);
    if (row) rows.push(row);
    if (rows.length === MOST_MOVEMENTS) break;
  }
  return rows;
}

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
