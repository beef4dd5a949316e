import type { World } from '../world';
import { unitsInSight } from './sight';
import type { Sighting } from './sight';

const OLDEST_MS = 1000;

/**
 * All vehicles in sight, for the open homes that ask for them all the time. Places may be a second old;
 * whatever else happens in the town is seen at once.
 */
export class TownView {
  #last: { at: number; sightings: readonly Sighting[] } | null = null;

  constructor(private readonly world: World) {}

  sightings(): readonly Sighting[] {
    const now = this.world.clock.now();
    if (!this.#last || Math.abs(now - this.#last.at) >= OLDEST_MS) {
      this.#last = { at: now, sightings: unitsInSight(this.world) };
    }
    return this.#last.sightings;
  }

  clear(): void {
    this.#last = null;
  }
}
