/** One record as the store keeps it: a JSON document with its kind and id. Without a document it is deleted. */
export interface Change {
  kind: string;
  id: string;
  document: object | null;
  /** The account whose past the record now is: the store keeps it, but doesn't load it at the next start. */
  pastOf?: string;
}

/** A change of this kind deletes everybody's past. */
export const ALL_PAST = 'all-past';

/** The store works, but will never accept one of these changes as it is. */
export class Unstorable extends Error {}

/** Another service writes into this store now. */
export class Replaced extends Error {}

/** Where records outlive the process. */
export interface Store {
  /** All records that are nobody's past. */
  load(): Promise<Change[]>;
  /** The records that are one person's past. */
  pastOf(accountId: string): Promise<Change[]>;
  /** Writes all of them or none. Rejects with `Unstorable` when trying again is no use. */
  write(changes: readonly Change[]): Promise<void>;
  close(): Promise<void>;
}
