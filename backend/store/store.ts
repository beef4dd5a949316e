/** One record as it is kept: a JSON document with its kind and id. Without a document it is gone. */
export interface Change {
  kind: string;
  id: string;
  document: object | null;
  /** Whose past it is from now on: it stays written, and the next start leaves it out. */
  pastOf?: string;
}

/** A change of this kind forgets everybody's past. */
export const ALL_PAST = 'all-past';

/** The store works, but will never take one of these changes as it is. */
export class Unstorable extends Error {}

/** Another service writes there now. */
export class Replaced extends Error {}

/** Where records outlive the process. */
export interface Store {
  /** All but what is somebody's past. */
  load(): Promise<Change[]>;
  /** What is written as the past of one person. */
  pastOf(accountId: string): Promise<Change[]>;
  /** All of them or none. Rejects with `Unstorable` when trying again is no use. */
  write(changes: readonly Change[]): Promise<void>;
  close(): Promise<void>;
}
