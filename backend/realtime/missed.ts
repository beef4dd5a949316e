import type { World } from '../world';

const RECENT_MS = 5 * 60_000;

/** Tells an app that was away how its last ride ended, since the call for the active ride no longer does. */
export const missedBy = (world: World) => (accountId: string) =>
  world
    .ridesOfPassenger(accountId)
    .filter(({ endedAt }) => endedAt && world.clock.now() - endedAt < RECENT_MS)
    .map(({ id }): [string, object] => ['kelto:ride:updated', { id }]);
