export interface BackButton {
  /** Registers a handler for each press, instead of going back. Only the latest one is called. */
  onPress(handler: () => void): () => void;
  /** Closes the app; the session stays. */
  exitApp(): void;
}
