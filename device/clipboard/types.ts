export interface Clipboard {
  /** Rejects when the phone refuses. */
  copy(text: string): Promise<void>;
}
