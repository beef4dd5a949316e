import { badInput, notFound } from '../refusal';
import type { World } from '../world';
import type { Order } from './order';
import { createOrder, isOpen } from './orders';

/**
 * For this long after a payment, the driver's phone still gets the paid order that it was waiting
 * for.
 */
const JUST_PAID_MS = 3 * 60_000;

const debtOrders = (world: World, driverId: string): Order[] =>
  world
    .ordersOf(driverId)
    .filter(({ purpose }) => purpose === 'DEBT')
    .sort((a, b) => b.createdAt - a.createdAt);

export function currentDebtOrder(world: World, driverId: string): Order | undefined {
  const orders = debtOrders(world, driverId);
  const earliest = world.clock.now() - JUST_PAID_MS;
  return orders.find(isOpen) ?? orders.find(({ paidAt }) => paidAt !== null && paidAt > earliest);
}

export function ownDebtOrder(world: World, driverId: string, id: string): Order {
  const order = debtOrders(world, driverId).find((each) => each.id === id);
  if (!order) throw notFound('No encontramos esa orden.');
  return order;
}

/**
 * Creates an order for the payment of a debt. While an order is open, a repeated call returns that
 * one.
 */
export function orderDebt(world: World, driverId: string, amountUsd: number): Order {
  const open = debtOrders(world, driverId).find(isOpen);
  if (open) return open;
  const cents = Math.round(amountUsd * 100);
  const debt = Math.max(0, -world.ledger.balance(`driver/${driverId}`));
  const isWhole = Math.abs(cents - amountUsd * 100) < 1e-6;
  if (!isWhole || cents <= 0) throw badInput('Escribe un monto con dos decimales como máximo.');
  if (cents > debt) throw badInput('El monto supera lo que debes a Kelto.');
  return createOrder(world, {
    purpose: 'DEBT',
    accountId: driverId,
    cents,
  });
}
