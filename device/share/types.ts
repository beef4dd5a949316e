export interface Shared {
  title: string;
  message: string;
}

export interface ShareSheet {
  /**
   * Lets the user send a text with another app. Resolves to false if this phone or browser has no
   * share sheet.
   */
  open(content: Shared): Promise<boolean>;
}
