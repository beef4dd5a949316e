import { DAY_MS } from '@/domain/venezuelaTime';

import type { Account } from '../accounts/account';
import { rechargesOf } from '../orders/recharges';
import type { World } from '../world';

const AT_REGISTRATION = 30;
const CENTS_FOR_ONE = 200;

/**
 * Days of access: one less each day, one more for every two dollars recharged. Nothing is refused for
 * lack of it; who had none left begins anew with the next recharge.
 */
export function energyOf(world: World, account: Account): number {
  const paid = rechargesOf(world, account.id).filter(({ paidAt }) => paidAt !== null);
  let energy = AT_REGISTRATION;
  let since = account.createdAt;
  const passTo = (time: number) => {
    const days = Math.floor((time - since) / DAY_MS);
    energy = Math.max(0, energy - days);
    since += days * DAY_MS;
  };
  for (const { paidAt, cents } of paid.reverse()) {
    passTo(paidAt ?? since);
    energy += Math.floor(cents / CENTS_FOR_ONE);
  }
  passTo(world.clock.now());
  return energy;
}
