export interface Motion {
  /** Whether the user asked the system for less movement. */
  isReduced(): Promise<boolean>;
  onChange(listener: (reduced: boolean) => void): () => void;
}
