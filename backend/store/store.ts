/**
 * A change of one record, which the store keeps as a JSON document. Without a document, the record
 * is deleted.
 */
export interface Change {
  kind: string;
  id: string;
  document: object | null;
  /**
   * Set when the record moves to this account's history. The store keeps it, but doesn't load it at
   * the next start.
   */
  pastOf?: string;
}

/** A change of this kind deletes everybody's history. */
export const ALL_PAST = 'all-past';

/** The kind of the uploaded pictures. All of them together would fill the memory. */
export const PICTURE = 'picture';

/** The store works, but will never accept one of these changes as it is. */
export class Unstorable extends Error {}

/** Another service uses this store now. */
export class Replaced extends Error {}

/** Where records are saved, so that they survive a restart. */
export interface Store {
  /** All records except those in somebody's history. Of pictures, only the ids are needed. */
  load(): Promise<Change[]>;
  /** The whole record of a picture, or null if there is none. */
  picture(id: string): Promise<object | null>;
  /** The records in one person's history. */
  pastOf(accountId: string): Promise<Change[]>;
  /** Saves all changes or none. Rejects with `Unstorable` if trying again is no use. */
  write(changes: readonly Change[]): Promise<void>;
  close(): Promise<void>;
}
