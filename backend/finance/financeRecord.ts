import type { DriverFinance, FinanceMovement } from '@/domain/finance';
import { isManualKeltoPayment } from '@/domain/tripPayment';

import type { Account } from '../accounts/account';
import { ridesOfDriver, standingOf } from '../drivers/standing';
import type { Entry } from '../ledger/ledger';
import { EXCHANGE_RATE, usd, ves } from '../ledger/money';
import { dayStart } from '../ledger/periods';
import type { Ride } from '../rides/ride';
import { paidCents } from '../rides/rideMoney';
import type { World } from '../world';
import { creditOf } from './credit';
import { isComplete, payoutsOf } from './payouts';

const MOST_MOVEMENTS = 20;
const iso = (time: number) => new Date(time).toISOString();

/** A fare that reached the driver's account: of a ride, or confirmed by a passenger on board. */
interface Earning {
  at: number;
  channel: 'DRIVER' | 'PLATFORM' | 'OTHER';
  grossCents: number;
  commissionCents: number;
}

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
    movements: entries
      .toReversed()
      .flatMap((entry) => movementOf(world, entry) ?? [])
      .slice(0, MOST_MOVEMENTS),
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

const sum = (list: readonly { cents: number }[]) =>
  list.reduce((total, { cents }) => total + cents, 0);
const gross = (list: readonly Earning[]) =>
  list.reduce((total, { grossCents }) => total + grossCents, 0);
const shared = (list: readonly Earning[]) =>
  list.reduce((total, { commissionCents }) => total + commissionCents, 0);
const net = (list: readonly Earning[]) => gross(list) - shared(list);

function breakdown(list: readonly Earning[]): DriverFinance['earningsBreakdown']['today'] {
  const of = (wanted: Earning['channel']) => list.filter(({ channel }) => channel === wanted);
  return {
    netUsd: usd(net(list)),
    rides: list.length,
    grossUsd: usd(gross(list)),
    commissionUsd: usd(shared(list)),
    directGrossUsd: usd(gross(of('DRIVER'))),
    directNetUsd: usd(net(of('DRIVER'))),
    platformNetUsd: usd(net(of('PLATFORM'))),
    otherNetUsd: usd(net(of('OTHER'))),
  };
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

/** Every settled ride has left its share for Kelto in the account; the rest went through it, or not. */
const settledRide = (world: World, { id }: Entry): Ride | undefined =>
  id.startsWith('commission/') ? world.rides.get(id.slice('commission/'.length)) : undefined;

const channelOf = ({ paymentMethod }: Ride) =>
  isManualKeltoPayment(paymentMethod) ? 'DRIVER' : 'PLATFORM';

function earningOf(world: World, entry: Entry): Earning | null {
  const { id, at, cents } = entry;
  if (id.startsWith('charge/')) {
    return { at, channel: 'OTHER', grossCents: cents, commissionCents: 0 };
  }
  const ride = settledRide(world, entry);
  if (!ride) return null;
  return { at, channel: channelOf(ride), grossCents: paidCents(ride), commissionCents: cents };
}

const METHODS = {
  KELTO_BALANCE: 'WALLET',
  PAGO_MOVIL: 'PAGO_MOVIL',
  CASH: 'CASH',
  USD_CASH: 'USD_CASH',
  USDT: 'USDT',
} as const;

function movementOf(world: World, entry: Entry): FinanceMovement | null {
  const { id, at, cents } = entry;
  const row = { id: id.replace('/', '-'), requestId: null, createdAt: iso(at) };
  const ride = settledRide(world, entry);
  if (ride) {
    const channel = channelOf(ride);
    const fare = paidCents(ride);
    const netUsd = usd(fare - cents);
    return {
      ...row,
      requestId: ride.id,
      description: `Viaje a ${ride.destination.label}`,
      amountUsd: netUsd,
      type: 'KELTO_RIDE_SETTLEMENT',
      collectionChannel: channel,
      walletImpactUsd: channel === 'DRIVER' ? usd(-cents) : netUsd,
      grossUsd: usd(fare),
      commissionUsd: usd(cents),
      commissionPercent: ride.commissionPercent ?? 0,
      paymentMethod: METHODS[ride.paymentMethod],
      originLabel: ride.origin.label,
      destinationLabel: ride.destination.label,
    };
  }
  const amountUsd = usd(cents);
  if (id.startsWith('charge/')) {
    return { ...row, type: 'FARE_EARNING', description: 'Pasaje cobrado', amountUsd };
  }
  if (id.startsWith('debt/')) {
    return { ...row, type: 'DEBT_PAYMENT', description: 'Pago de deuda', amountUsd };
  }
  if (id.startsWith('payout/')) {
    return { ...row, type: 'LIQUIDATION', description: 'Liquidación', amountUsd: -amountUsd };
  }
  return null;
}
