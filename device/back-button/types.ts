export interface BackButton {
  /** The last handler is asked first; true means that the press has been dealt with. */
  onPress(handler: () => boolean): () => void;
  /** Closes the app; the session stays. */
  exitApp(): void;
}
