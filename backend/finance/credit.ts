import type { DriverFinance } from '@/domain/finance';
import { isManualKeltoPayment } from '@/domain/tripPayment';

import { LEVELS } from '../drivers/levels';
import { standingOf } from '../drivers/standing';
import { percentOf, usd } from '../ledger/money';
import { paidCents } from '../rides/ride';
import type { World } from '../world';

/** The driver gets a warning once less than this share of their credit is left. */
const WARNING_SHARE = 0.6;
const HIGHEST_PERCENT = Math.max(...LEVELS.map(({ percent }) => percent));
const LOWEST_LIMIT_CENTS = Math.min(...LEVELS.map(({ debtLimitUsd }) => debtLimitUsd)) * 100;

/** What the driver will owe Kelto for the cash fares of rides under way. */
function committedCents(world: World, driverId: string, percent: number): number {
  return world
    .unitsOfDriver(driverId)
    .flatMap(({ id }) => world.acceptedRides(id))
    .filter(({ paymentMethod }) => isManualKeltoPayment(paymentMethod))
    .reduce((sum, ride) => sum + percentOf(paidCents(ride), percent), 0);
}

/** How much more a driver may owe Kelto for the fares that they collect in cash. */
export function creditOf(world: World, driverId: string): DriverFinance['financialPolicy'] {
  const { percent, debtLimitUsd } = standingOf(world, driverId).level;
  const limit = debtLimitUsd * 100;
  const position = world.ledger.balance(`driver/${driverId}`);
  const committed = committedCents(world, driverId, percent);
  const projected = position - committed;
  const remaining = limit + Math.min(0, projected);
  return {
    limitUsd: debtLimitUsd,
    remainingCreditUsd: usd(Math.max(0, remaining)),
    projectedBalanceUsd: usd(projected),
    committedCommissionUsd: usd(committed),
    warning: remaining < limit * WARNING_SHARE,
    suspended: -position >= limit,
    receivingBlocked: remaining <= 0,
  };
}

/**
 * Whether a driver gets no new rides, because their credit is used up. This is called all the time,
 * so it only calculates the driver's level once the debt may have reached the lowest limit.
 */
export function isCreditBlocked(world: World, driverId: string): boolean {
  const position = world.ledger.balance(`driver/${driverId}`);
  const mostOwed = committedCents(world, driverId, HIGHEST_PERCENT) - position;
  return mostOwed >= LOWEST_LIMIT_CENTS && creditOf(world, driverId).receivingBlocked;
}
