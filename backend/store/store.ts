/** One record as it is kept: a JSON document with its kind and id. Without a document it is gone. */
export interface Change {
  kind: string;
  id: string;
  document: object | null;
}

/** Where records outlive the process. */
export interface Store {
  load(): Promise<Change[]>;
  /** All of them or none. */
  write(changes: readonly Change[]): Promise<void>;
  close(): Promise<void>;
}
