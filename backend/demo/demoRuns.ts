import type { DemoRun, World } from '../world';

export const endDemoRun = ({ demoRuns }: World, accountId: string): boolean =>
  demoRuns.delete(accountId);

/** The account's current trial run. */
export function demoRunOf({ demoRuns, clock }: World, accountId: string): DemoRun | undefined {
  const run = demoRuns.get(accountId);
  return run && run.expiresAt > clock.now() ? run : undefined;
}

/** The towns in which an account can have rides: the real one, and that of its trial run. */
export function townsOf(world: World, accountId: string): World[] {
  const run = demoRunOf(world, accountId);
  return run ? [world, run.town] : [world];
}
