export interface Motion {
  /** Whether reduced motion is turned on in the system. */
  isReduced(): Promise<boolean>;
  onChange(listener: (reduced: boolean) => void): () => void;
}
