/**
 * Stores small secrets and flags out of reach of other apps. They survive restarts, and every
 * script context shares them.
 */
export interface SecureStore {
  /** The stored text, or null when there is none. */
  getItem(key: string): Promise<string | null>;
  setItem(key: string, value: string): Promise<void>;
  /** Succeeds even if there is nothing to delete. */
  deleteItem(key: string): Promise<void>;
}
