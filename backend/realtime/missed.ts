import type { World } from '../world';

const RECENT_MS = 5 * 60_000;

/**
 * The events for a passenger's app that was offline, so that it loads a ride that has just ended.
 * The call for the active ride no longer returns that ride.
 */
export const missedBy = (world: World) => (accountId: string) =>
  world
    .ridesOfPassenger(accountId)
    .filter(({ endedAt }) => endedAt && world.clock.now() - endedAt < RECENT_MS)
    .map(({ id }): [string, object] => ['kelto:ride:updated', { id }]);
