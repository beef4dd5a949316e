import { recharge } from '../orders/recharges';
import type { World } from '../world';

const MINUTE_MS = 60_000;
export const DAY_MS = 24 * 60 * MINUTE_MS;

/** What the demo accounts did before today, played through the same functions as everything since. */
export function playPast(world: World): void {
  const today = world.clock.now();
  world.recall(today - 2 * DAY_MS, () => recharge(world, 'cuenta-pasajera', 2500));
}
