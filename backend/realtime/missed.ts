import type { World } from '../world';

const RECENT_MS = 5 * 60_000;

/** An app that was away learns first how its last ride ended: the active ride no longer tells. */
export const missedBy = (world: World) => (accountId: string) =>
  world
    .ridesOfPassenger(accountId)
    .filter(({ endedAt }) => endedAt && world.clock.now() - endedAt < RECENT_MS)
    .map(({ id }): [string, object] => ['kelto:ride:updated', { id }]);
