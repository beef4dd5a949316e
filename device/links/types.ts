/** Ways out of the app. Each rejects if nothing on the phone opens the address. */
export interface Links {
  open(url: string): Promise<void>;
  dial(phoneNumber: string): Promise<void>;
  /** The app's own page in the phone's settings. */
  openSettings(): Promise<void>;
}
