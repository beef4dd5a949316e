/** Ways out of the app. Each rejects when the phone has nothing that opens the address. */
export interface Links {
  open(url: string): Promise<void>;
  dial(phoneNumber: string): Promise<void>;
  /** The app's own page in the phone's settings. */
  openSettings(): Promise<void>;
}
