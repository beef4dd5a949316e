import type { DriverFinance } from '@/domain/finance';
import { isManualKeltoPayment } from '@/domain/tripPayment';

import { careerOf } from '../drivers/career';
import type { Entry } from '../ledger/ledger';
import { sumOf, usd } from '../ledger/money';
import { commissionCents, paidCents } from '../rides/ride';
import type { Ride } from '../rides/ride';
import type { World } from '../world';

/** A fare that a driver has earned: for a settled ride, or confirmed by a passenger on board. */
interface Earning {
  at: number;
  channel: 'DRIVER' | 'PLATFORM' | 'OTHER';
  grossCents: number;
  commissionCents: number;
}

/**
 * The ride whose commission this entry took from a driver's account. Every settled ride has such an
 * entry, even if its fare was paid in cash.
 */
export const settledRide = (world: World, { id }: Entry): Ride | undefined =>
  id.startsWith('commission/') ? world.rides.get(id.slice('commission/'.length)) : undefined;

export const channelOf = ({ paymentMethod }: Ride) =>
  isManualKeltoPayment(paymentMethod) ? 'DRIVER' : 'PLATFORM';

export function earningOf(world: World, entry: Entry): Earning | undefined {
  const { id, at, cents } = entry;
  if (id.startsWith('charge/')) {
    return { at, channel: 'OTHER', grossCents: cents, commissionCents: 0 };
  }
  const ride = settledRide(world, entry);
  return (
    ride && {
      at,
      channel: channelOf(ride),
      grossCents: paidCents(ride),
      commissionCents: commissionCents(ride),
    }
  );
}

const gross = (list: readonly Earning[]) =>
  list.reduce((total, { grossCents }) => total + grossCents, 0);
const shared = (list: readonly Earning[]) =>
  list.reduce((total, { commissionCents }) => total + commissionCents, 0);
export const net = (list: readonly Earning[]) => gross(list) - shared(list);

export function breakdown(list: readonly Earning[]): DriverFinance['earningsBreakdown']['today'] {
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

/** Everything that a driver has ever earned. */
export function lifetimeOf(world: World, driverId: string) {
  const { settled, grossCents, commissionCents } = careerOf(world, driverId);
  const charges = world.ledger.chargesOf(`driver/${driverId}`);
  const chargedCents = sumOf(charges);
  return {
    count: settled + charges.length,
    grossCents: grossCents + chargedCents,
    netCents: grossCents - commissionCents + chargedCents,
  };
}
