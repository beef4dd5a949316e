/**
 * Vibrations that answer a touch or announce news. A phone that can't vibrate stays quiet; nothing
 * here ever fails.
 */
export interface Haptics {
  success(): void;
  warning(): void;
  error(): void;
  /** A light tick: another choice is selected. */
  selection(): void;
  /** A knock: something that was moved has reached its end. */
  impact(): void;
  /** Wait, vibrate, wait, vibrate ... in milliseconds. */
  vibrate(pattern: number[]): void;
}
