/** "inactive": still on screen but covered for a moment, by a system prompt or the list of apps. */
export type AppActivity = 'active' | 'inactive' | 'background';

export interface AppState {
  current(): AppActivity;
  /** Calls `listener` on each change. Returns a function that unsubscribes it. */
  subscribe(listener: (activity: AppActivity) => void): () => void;
}
