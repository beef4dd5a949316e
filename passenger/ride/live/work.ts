import type { Adoption } from './adoption';
import type { LiveRideState, LiveRideStore } from './state';

/** What the parts of a live ride work with. */
export interface RideWork extends Adoption {
  store: LiveRideStore;
  get(): LiveRideState;
  set(patch: Partial<LiveRideState>): void;
  say(text: string): void;
  /** Reads the ride in view once more, and takes what counts. Fails with the service's words. */
  refresh(): Promise<void>;
}
