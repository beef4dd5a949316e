/** One record as it is kept: a JSON document with its kind and id. Without a document it is gone. */
export interface Change {
  kind: string;
  id: string;
  document: object | null;
}

/** The store works, but will never take one of these changes as it is. */
export class Unstorable extends Error {}

/** Another service writes there now. */
export class Replaced extends Error {}

/** Where records outlive the process. */
export interface Store {
  load(): Promise<Change[]>;
  /** All of them or none. Rejects with `Unstorable` when trying again is no use. */
  write(changes: readonly Change[]): Promise<void>;
  close(): Promise<void>;
}
