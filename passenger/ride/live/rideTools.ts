import type { Adoption } from './adoption';
import type { LiveRideState, LiveRideStore } from './state';

/** What the parts of a live ride share. */
export interface RideTools extends Adoption {
  store: LiveRideStore;
  get(): LiveRideState;
  set(patch: Partial<LiveRideState>): void;
  say(text: string): void;
  /** Reads the current ride again. Rejects if that fails. */
  refresh(): Promise<void>;
}
