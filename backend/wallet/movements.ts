import type { WalletMovement } from '@/domain/money';

import { iso } from '../clock';
import type { Entry } from '../ledger/ledger';
import { usd, ves } from '../ledger/money';
import type { Order } from '../orders/order';
import type { Ride } from '../rides/ride';
import type { World } from '../world';
import { isRefund, refundOf, tripTitle } from './walletRecord';

/**
 * A row of the wallet. It is only written if it is shown, since somebody who requests and cancels
 * rides all day has thousands.
 */
export interface Movement {
  kind: WalletMovement['kind'];
  at: number;
  cents: number;
  write: () => WalletMovement;
}

/** The rows of a passenger's wallet: recharges, rides, refunds and fares on board. */
export function movementsOf(world: World, accountId: string): Movement[] {
  return [
    ...deposits(world, accountId),
    ...world.ledger.entriesOf(`wallet/${accountId}`).flatMap((entry) => {
      const kind = kindOf(entry);
      const { at, cents } = entry;
      return kind ? { kind, at, cents, write: () => rideMovement(world, entry) } : [];
    }),
    ...fares(world, accountId),
  ];
}

const IS_FARE = /^(hold|extra)\//;

function kindOf({ id }: Entry): 'TRIP' | 'REFUND' | null {
  if (IS_FARE.test(id)) return 'TRIP';
  return isRefund(id) ? 'REFUND' : null;
}

const deposits = (world: World, accountId: string): Movement[] =>
  world
    .ordersOf(accountId)
    .filter(({ purpose }) => purpose === 'RECHARGE')
    .map((order) => {
      const { createdAt: at, cents } = order;
      return { kind: 'DEPOSIT', at, cents, write: () => deposit(order) };
    });

const deposit = ({
  id,
  code,
  status,
  cents,
  amountVes,
  createdAt,
  paidAt,
  report,
}: Order): WalletMovement => ({
  id,
  kind: 'DEPOSIT',
  status,
  direction: 'CREDIT',
  title: 'Recarga de saldo',
  description: `Pago Móvil · Orden ${code}`,
  reference: report?.reference ?? code,
  ...(report?.bank && { bank: report.bank }),
  amountUsd: usd(cents),
  amountVes,
  createdAt: iso(createdAt),
  ...(paidAt && { completedAt: iso(paidAt) }),
});

function rideMovement(world: World, entry: Entry): WalletMovement {
  const { id, at, cents } = entry;
  const { ride: named, order, title } = refundOf(world, id);
  const isChange = id.startsWith('extra/');
  const ride = isChange ? world.rides.get(entry.to.slice('ride/'.length)) : named;
  const amounts = {
    id: id.replace('/', '-'),
    amountUsd: usd(cents),
    amountVes: order?.amountVes ?? ves(cents, ride?.exchangeRate ?? world.exchangeRate),
    createdAt: iso(at),
  };
  const place = ride?.destination.label ?? '';
  if (!IS_FARE.test(id)) {
    return {
      ...amounts,
      kind: 'REFUND',
      status: 'CONFIRMED',
      direction: 'CREDIT',
      title,
      description: place,
      completedAt: iso(at),
    };
  }
  return {
    ...amounts,
    kind: 'TRIP',
    status: fareStatus(ride),
    direction: 'DEBIT',
    title: isChange ? 'Cambio de parada' : tripTitle(ride),
    description: place,
    // A new drop-off is paid for during the ride, after boarding.
    ...(ride?.boardedAt && { completedAt: iso(Math.max(ride.boardedAt, at)) }),
  };
}

/**
 * A fare is held until the passenger boards, and counts as paid from then on. After a refund, its
 * row stays.
 */
function fareStatus(ride: Ride | undefined): WalletMovement['status'] {
  if (ride?.paymentStatus === 'REFUNDED') return 'REFUNDED';
  return ride?.paymentStatus === 'HELD' ? 'HELD' : 'PAID';
}

const fares = (world: World, accountId: string): Movement[] =>
  world.chargesOf(accountId).map((charge) => {
    const { id, status, fareCents, feeCents, createdAt, endedAt, unitId, exchangeRate } = charge;
    const write = (): WalletMovement => ({
      id,
      kind: 'FARE',
      status,
      direction: 'DEBIT',
      title: 'Pasaje a bordo',
      description: `Unidad ${world.units.get(unitId)?.code ?? ''}`.trim(),
      amountUsd: usd(fareCents + feeCents),
      amountVes: ves(fareCents + feeCents, exchangeRate),
      createdAt: iso(createdAt),
      ...(status === 'CONFIRMED' && endedAt && { completedAt: iso(endedAt) }),
    });
    return { kind: 'FARE', at: createdAt, cents: fareCents + feeCents, write };
  });
