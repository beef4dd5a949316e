export interface Shared {
  title: string;
  message: string;
}

export interface ShareSheet {
  /** Lets the user send a text with another app. False: this phone or browser has no such sheet. */
  open(content: Shared): Promise<boolean>;
}
