/** Whether the phone is connected to a network; null until the system has reported it. */
export type Reachable = boolean | null;

export interface Reachability {
  current(): Promise<Reachable>;
  /** Calls `listener` on each change. Returns a function that unsubscribes it. */
  subscribe(listener: (reachable: Reachable) => void): () => void;
}
