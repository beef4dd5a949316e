import type { AccessWalletSummary } from '@/domain/money';
import { DAY_MS } from '@/domain/venezuelaTime';

import type { Account } from '../accounts/account';
import { pendingCharge } from '../fares/fareCharges';
import { rateLabel, sumOf, usd, ves } from '../ledger/money';
import { rechargeRecord } from '../orders/orderRecord';
import { orderOfRide } from '../orders/orders';
import { rechargesOf } from '../orders/recharges';
import { freeRidesOf, freeRidesToBook } from '../referrals/referrals';
import { totalCents } from '../rides/ride';
import type { Ride } from '../rides/ride';
import type { World } from '../world';
import { energyOf } from './energy';

const PACKAGES: AccessWalletSummary['packages'] = [
  {
    id: 'ENERGY_30',
    energy: 30,
    badge: 'Un mes',
    label: '30 días',
    priceUsd: 3,
    originalPriceUsd: 3,
  },
  {
    id: 'ENERGY_90',
    energy: 90,
    badge: 'Ahorra 10%',
    label: '90 días',
    priceUsd: 8.1,
    originalPriceUsd: 9,
  },
  {
    id: 'ENERGY_180',
    energy: 180,
    badge: 'Ahorra 20%',
    label: '180 días',
    priceUsd: 14.4,
    originalPriceUsd: 18,
  },
];

/**
 * The part of the money held for a ride that came from Kelto. If the ride is free, that is its
 * price, but not a surcharge for another drop-off.
 */
const keltosPart = (ride: Ride) => (ride.isFree ? totalCents(ride) : 0);

/** The passenger's balance, and the money that is held for rides under way. */
export function walletRecord(world: World, account: Account): AccessWalletSummary {
  const { ledger, clock, exchangeRate } = world;
  const balance = ledger.balance(`wallet/${account.id}`);
  const heldFor = (isMeant: (ride: Ride) => boolean) =>
    world
      .liveRidesOfPassenger(account.id)
      .filter(isMeant)
      .reduce((sum, ride) => sum + ledger.balance(`ride/${ride.id}`) - keltosPart(ride), 0);
  const reserved = heldFor(({ boardedAt }) => boardedAt === null);
  const refunds = ledger
    .entriesSince(`wallet/${account.id}`, clock.now() - 30 * DAY_MS)
    .filter(({ id }) => isRefund(id));
  const [lastOrder] = rechargesOf(world, account.id);
  const charge = pendingCharge(world, account.id);

  return {
    wallet: {
      balanceUsd: usd(balance),
      balanceBs: ves(balance, exchangeRate),
      reservedRideUsd: usd(reserved),
      totalWithReservedUsd: usd(balance + reserved),
      heldTripUsd: usd(heldFor(({ boardedAt }) => boardedAt !== null)),
      refundedLast30Usd: usd(sumOf(refunds)),
      freeRides: freeRidesOf(world, account).available,
      freeRidesToBook: freeRidesToBook(world, account),
      exchangeRate,
      exchangeRateLabel: rateLabel(exchangeRate),
    },
    payments: { rechargeEnabled: true, automaticDetection: true },
    recharges: { lastOrder: lastOrder ? rechargeRecord(lastOrder) : null },
    energy: { balance: energyOf(world, account), blocked: false },
    packages: PACKAGES,
    rechargeBonus: { example: 'una recarga de $10 suma 5% de Energía' },
    farePolicy: { passengerFeePercent: 10 },
    pendingFare: charge
      ? { count: 1, amountUsd: usd(charge.fareCents + charge.feeCents) }
      : { count: 0, amountUsd: 0 },
  };
}

/**
 * Whether a ledger entry returned money to the balance: from a ride, or from a second transfer for
 * a paid ride.
 */
export const isRefund = (entryId: string) => /^(refund|order)\//.test(entryId);

/**
 * The ride that an entry belongs to and, when the entry is a refund, the title of its row and the
 * order whose transfer it returns.
 */
export function refundOf(world: World, entryId: string) {
  const [kind, id = ''] = entryId.split('/');
  const repeated = kind === 'order' ? world.orders.get(id) : undefined;
  const rideId = kind === 'order' ? (repeated?.rideId ?? '') : id;
  const ride = world.rides.get(rideId);
  const order = repeated ?? (ride && orderOfRide(world, ride));
  const title = kind === 'order' ? 'Pago repetido' : 'Devolución de viaje';
  return { rideId, ride, order, title };
}

export const tripTitle = (ride?: Pick<Ride, 'exclusive'>) =>
  ride?.exclusive ? 'Viaje privado' : 'Viaje compartido';
