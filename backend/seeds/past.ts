import { createOrder, payOrder } from '../orders/orders';
import type { World } from '../world';

const MINUTE_MS = 60_000;
export const DAY_MS = 24 * 60 * MINUTE_MS;

/** What the demo accounts did before today, played through the same functions as everything since. */
export function playPast(world: World): void {
  const today = world.clock.now();
  world.recall(today - 2 * DAY_MS, () => recharge(world, 'cuenta-pasajera', 2500));
}

function recharge(world: World, accountId: string, cents: number): void {
  payOrder(world, createOrder(world, { purpose: 'RECHARGE', accountId, cents }));
}
