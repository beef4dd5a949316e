import type { DemoSession } from '@/domain/rides';

import type { Trayecto } from '../town/trayectos';
import type { World } from '../world';

/** For a while an account can try everything with vehicles that aren't there, and without money. */
export interface DemoRun extends Pick<DemoSession, 'scope' | 'direction' | 'presentation'> {
  readonly id: string;
  readonly accountId: string;
  readonly trayecto: Trayecto;
  readonly startedAt: number;
  readonly expiresAt: number;
  /** Its vehicles and rides have a town to themselves, with a ledger of its own that stays empty. */
  readonly town: World;
}

export const endDemoRun = ({ demoRuns }: World, accountId: string): boolean =>
  demoRuns.delete(accountId);

/** The one that goes on. */
export function demoRunOf({ demoRuns, clock }: World, accountId: string): DemoRun | undefined {
  const run = demoRuns.get(accountId);
  return run && run.expiresAt > clock.now() ? run : undefined;
}

/** Where an account can have rides: in the town, and in the one of its trial run. */
export function townsOf(world: World, accountId: string): World[] {
  const run = demoRunOf(world, accountId);
  return run ? [world, run.town] : [world];
}
