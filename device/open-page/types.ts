import type { Fix } from '@/device/location/types';

/** "taken": another tab of this browser holds the name. */
export type Claim = 'held' | 'taken' | 'failed' | 'unsupported';

/** "unsupported": this browser has no positions, or none for a page without a secure address. */
export type PositionProblem = 'unsupported' | 'refused' | 'lost';

/** What somebody needs who works for hours in a browser's page. Each yields the way to end it. */
export interface OpenPage {
  /** Keeps the screen on while the page is seen, and tells whether it does. */
  keepAwake(tell: (isAwake: boolean) => void): () => void;
  /** Holds a name that only one tab of the browser can hold; tries again until it has it. */
  claim(name: string, tell: (claim: Claim) => void): () => void;
  /** The browser asks before the page is left or loaded anew. */
  askBeforeLeaving(): () => void;
  /** Follows the position as closely as it can, and tells why there is none. */
  followPosition(take: (fix: Fix) => void, fail: (problem: PositionProblem) => void): () => void;
}
