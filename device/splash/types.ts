/** The system's start picture. Neither call ever fails. */
export interface Splash {
  /** Keeps the picture until `hide`; to be called before the first screen is drawn. */
  hold(): void;
  hide(): void;
}
