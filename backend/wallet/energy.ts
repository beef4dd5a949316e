import { DAY_MS } from '@/domain/venezuelaTime';

import type { Account } from '../accounts/account';
import type { Order } from '../orders/order';
import { rechargesOf } from '../orders/recharges';
import type { World } from '../world';

const AT_REGISTRATION = 30;
const CENTS_FOR_ONE = 200;

/** The energy that somebody had at a certain time. */
export interface Energy {
  readonly energy: number;
  readonly since: number;
}

/**
 * A passenger's energy. It falls by one each day, and rises by one for every two dollars recharged.
 * Nothing is refused when it runs out.
 */
export function energyOf(world: World, account: Account): number {
  const paid = rechargesOf(world, account.id).filter(({ paidAt }) => paidAt !== null);
  const last = energyAfter(formerEnergyOf(world, account), paid);
  return passTo(last, world.clock.now()).energy;
}

/** The energy from recharges that are no longer in memory, or what a new account starts with. */
export const formerEnergyOf = (world: World, { id, createdAt }: Account): Energy =>
  world.formerEnergy.get(id) ?? { energy: AT_REGISTRATION, since: createdAt };

/**
 * Adds recharges in the order in which they were paid. The order matters, since the energy never
 * falls below 0.
 */
export const energyAfter = (before: Energy, paid: readonly Order[]): Energy =>
  paid
    .toSorted((a, b) => (a.paidAt ?? 0) - (b.paidAt ?? 0))
    .reduce((last, { paidAt, cents }) => {
      const { energy, since } = passTo(last, paidAt ?? last.since);
      return { energy: energy + Math.floor(cents / CENTS_FOR_ONE), since };
    }, before);

function passTo({ energy, since }: Energy, time: number): Energy {
  const days = Math.floor((time - since) / DAY_MS);
  return { energy: Math.max(0, energy - days), since: since + days * DAY_MS };
}
