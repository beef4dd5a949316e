/** The browser build as an app of its own on the device. */
export interface Installation {
  /** The page runs as an installed app. */
  isInstalled(): boolean;
  /** The browser has offered to install it, and nobody has answered yet. */
  isOffered(): boolean;
  /** Shows the browser's question; an offer is good for one. Rejects when the browser doesn't show it. */
  ask(): Promise<void>;
  /** Apple's touch devices never offer it: the user installs the page by hand, in a way of their own. */
  isAppleTouchDevice(): boolean;
  /** The name under which the page is served. */
  host(): string;
  subscribe(listener: () => void): () => void;
}
