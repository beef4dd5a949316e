/** Small secrets and flags, out of reach of other apps. Survives restarts; shared by every script context. */
export interface SecureStore {
  /** The stored text, or null when there is none. */
  getItem(key: string): Promise<string | null>;
  setItem(key: string, value: string): Promise<void>;
  /** Succeeds also when there was nothing to delete. */
  deleteItem(key: string): Promise<void>;
}
