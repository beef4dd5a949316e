/** The system's splash screen. Neither call ever fails. */
export interface Splash {
  /** Keeps the splash screen until `hide`. Call this before the first screen is drawn. */
  hold(): void;
  hide(): void;
}
