import type { Clock } from '../clock';
import { waitMs } from '../town/townLife';
import type { TownLife } from '../town/townLife';

/** Makes simulated people wait for a while before they do something. */
export class Waits {
  #since = new Map<string, number>();

  constructor(private readonly world: { readonly clock: Clock; readonly life: TownLife }) {}

  /**
   * Whether `isSo` was true in every call for `what` during the last `seconds`, at the town's
   * speed.
   */
  isOver(what: string, isSo: boolean, seconds: number): boolean {
    const now = this.world.clock.now();
    if (!isSo) {
      this.#since.delete(what);
      return false;
    }
    const since = this.#since.get(what) ?? now;
    this.#since.set(what, since);
    return now - since >= waitMs(this.world.life, seconds);
  }

  clear(): void {
    this.#since.clear();
  }
}
