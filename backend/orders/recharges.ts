import { refuseFlood } from '../floods';
import { ves } from '../ledger/money';
import { badInput, notFound, notNow } from '../refusal';
import type { World } from '../world';
import type { Order } from './order';
import { createOrder, isOpen, payOrder } from './orders';

const LEAST_CENTS = 100;
const MOST_CENTS = 50_000;

/** Newest first. */
export const rechargesOf = (world: World, accountId: string): Order[] =>
  world
    .ordersOf(accountId)
    .filter(({ purpose }) => purpose === 'RECHARGE')
    .sort((a, b) => b.createdAt - a.createdAt);

export function ownRecharge(world: World, accountId: string, id: string): Order {
  const order = rechargesOf(world, accountId).find((each) => each.id === id);
  if (!order) throw notFound('No encontramos esa recarga.');
  return order;
}

/**
 * Creates the order for a recharge in dollars or bolívares. A repeated call for the same amount
 * returns the open order.
 */
export function orderRecharge(
  world: World,
  accountId: string,
  { amount, currency }: { amount: number; currency: Order['currency'] },
): Order {
  const hundredths = Math.round(amount * 100);
  const rate = currency === 'USD' ? 1 : world.exchangeRate;
  // Bolívares have only two decimals, so their limits are rounded in the passenger's favour.
  if (hundredths < Math.floor(LEAST_CENTS * rate) || hundredths > Math.ceil(MOST_CENTS * rate)) {
    throw badInput('Recarga entre $1 y $500.');
  }
  const cents = Math.round(hundredths / rate);
  const amountVes = currency === 'USD' ? ves(cents, world.exchangeRate) : hundredths / 100;
  const open = rechargesOf(world, accountId).find(isOpen);
  if (open?.currency === currency && open.amountVes === amountVes) return open;
  if (open) throw notNow('Ya tienes una recarga abierta. Complétala o cancélala primero.');
  // A cancelled recharge stays in memory for good, since its transfer may still arrive.
  refuseFlood(world, accountId, 'recharge');
  return createOrder(world, { purpose: 'RECHARGE', accountId, cents, amountVes, currency });
}

/** Recharges a balance at once, for the past of the demo accounts and for tests. */
export function recharge(world: World, accountId: string, cents: number): void {
  payOrder(world, createOrder(world, { purpose: 'RECHARGE', accountId, cents }));
}
