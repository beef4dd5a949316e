/**
 * Stores queues and small choices that aren't secret. They survive restarts, and every script
 * context shares them.
 */
export interface PlainStore {
  getItem(key: string): Promise<string | null>;
  setItem(key: string, value: string): Promise<void>;
  deleteItem(key: string): Promise<void>;
}
