/** Small answers to the hand. A phone that can't give them stays quiet; nothing here ever fails. */
export interface Haptics {
  success(): void;
  warning(): void;
  error(): void;
  /** The light tick of a choice that moved. */
  selection(): void;
  /** The knock of something that arrives at its end. */
  impact(): void;
  /** Wait, vibrate, wait, vibrate ... in milliseconds. */
  vibrate(pattern: number[]): void;
}
