export interface BackButton {
  /**
   * Registers a handler, which returns true if it has handled the press. The latest one is asked
   * first.
   */
  onPress(handler: () => boolean): () => void;
  /** Closes the app; the session stays. */
  exitApp(): void;
}
