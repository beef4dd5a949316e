/**
 * "inactive": still on screen but covered for a moment, for example by a system prompt. Android
 * reports "background" then.
 */
export type AppActivity = 'active' | 'inactive' | 'background';

export interface AppState {
  current(): AppActivity;
  /** Calls `listener` on each change. Returns a function that unsubscribes it. */
  subscribe(listener: (activity: AppActivity) => void): () => void;
}
