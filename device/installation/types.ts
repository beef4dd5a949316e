/** The browser build, installed as an app on the device. */
export interface Installation {
  /** Whether the page runs as an installed app. */
  isInstalled(): boolean;
  /** Whether the browser has offered to install the app, and the user hasn't answered yet. */
  isOffered(): boolean;
  /**
   * Shows the browser's install prompt, which each offer allows only once. Rejects if the browser
   * doesn't show it.
   */
  ask(): Promise<void>;
  /**
   * Whether this is an Apple touch device. These never offer to install the app: users do it by
   * hand, in a different way.
   */
  isAppleTouchDevice(): boolean;
  /** The host name of the page. */
  host(): string;
  subscribe(listener: () => void): () => void;
}
