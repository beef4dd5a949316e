import type { DemoSession } from '@/domain/rides';

import { newId } from '../ids';
import { TRAYECTOS } from '../town/trayectos';
import type { Trayecto } from '../town/trayectos';
import type { World } from '../world';

/** For a while an account can try everything with vehicles that aren't there, and without money. */
export interface DemoRun extends Pick<DemoSession, 'scope' | 'direction'> {
  readonly id: string;
  readonly accountId: string;
  readonly trayecto: Trayecto;
  readonly startedAt: number;
  readonly expiresAt: number;
}

type Wanted = Pick<DemoSession, 'scope' | 'direction'> & { minutes: number };

/** Takes the place of the account's former run. */
export function openDemoRun(
  world: World,
  accountId: string,
  { scope, direction, minutes }: Wanted,
): DemoRun {
  const [trayecto] = TRAYECTOS;
  if (!trayecto) throw new Error('The town has no trayecto');
  const startedAt = world.clock.now();
  const expiresAt = startedAt + minutes * 60_000;
  const run = { id: newId('demo'), accountId, scope, direction, trayecto, startedAt, expiresAt };
  world.demoRuns.set(accountId, run);
  return run;
}

export const endDemoRun = ({ demoRuns }: World, accountId: string): boolean =>
  demoRuns.delete(accountId);

/** The one that goes on. */
export function demoRunOf({ demoRuns, clock }: World, accountId: string): DemoRun | undefined {
  const run = demoRuns.get(accountId);
  return run && run.expiresAt > clock.now() ? run : undefined;
}
