/** A list of listeners: the small core of every capability that reports changes. */
export interface Listeners<T> {
  emit(value: T): void;
  subscribe(listener: (value: T) => void): () => void;
}

export function createListeners<T>(): Listeners<T> {
  const listeners = new Set<(value: T) => void>();
  return {
    emit(value) {
      // A copy, so that a listener may leave (or bring another) while it is being told.
      for (const listener of Array.from(listeners)) listener(value);
    },
    subscribe(listener) {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
  };
}
