/** Whether the phone is connected to a network; null while the system has not said. */
export type Reachable = boolean | null;

export interface Reachability {
  current(): Promise<Reachable>;
  /** Calls back on each change; returns the way to stop. */
  subscribe(listener: (reachable: Reachable) => void): () => void;
}
