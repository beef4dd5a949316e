import type { World } from '../world';
import { unitsInSight } from './sight';
import type { Sighting } from './sight';

const OLDEST_MS = 1000;

const views = new WeakMap<World, { at: number; sightings: readonly Sighting[] }>();

/**
 * All vehicles in sight, for the open homes, which ask for them all the time. Positions may be a
 * second old, but everything else that happens in the town is seen at once.
 */
export function townView(world: World): readonly Sighting[] {
  const now = world.clock.now();
  const last = views.get(world);
  if (last && Math.abs(now - last.at) < OLDEST_MS) return last.sightings;
  const sightings = unitsInSight(world);
  views.set(world, { at: now, sightings });
  return sightings;
}

export function forgetTownView(world: World): void {
  views.delete(world);
}
