import type { Fix } from '@/device/location/types';

/** "taken": another tab of this browser holds the name. */
export type Claim = 'held' | 'taken' | 'failed' | 'unsupported';

/** "unsupported": this browser has no positions, or none for a page without a secure address. */
export type PositionProblem = 'unsupported' | 'refused' | 'lost';

/**
 * What a user needs to work for hours with the same page open. Each function returns another one
 * that ends it.
 */
export interface OpenPage {
  /** Keeps the screen on while the page or the app is visible, and reports whether that works. */
  keepAwake(tell: (isAwake: boolean) => void): () => void;
  /** Holds a name that only one tab of the browser can hold. Keeps trying until it has it. */
  claim(name: string, tell: (claim: Claim) => void): () => void;
  /**
   * Lets the page make sounds. Browsers allow that only after a touch, and iPhones only if the sound
   * was started during one.
   */
  allowSound(): () => void;
  /** Makes a short sound, if the browser allows it by now. */
  ring(): void;
  /** Makes the browser ask before the user leaves or reloads the page. */
  askBeforeLeaving(): () => void;
  /** Follows the position as closely as possible, and reports why there is none. */
  followPosition(take: (fix: Fix) => void, fail: (problem: PositionProblem) => void): () => void;
}
