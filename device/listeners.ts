/** A list of listeners, for any module that reports changes. */
export interface Listeners<T> {
  emit(value: T): void;
  subscribe(listener: (value: T) => void): () => void;
}

export function createListeners<T>(): Listeners<T> {
  const listeners = new Set<(value: T) => void>();
  return {
    emit(value) {
      // Loop over a copy, so that a listener can unsubscribe or add another one while it runs.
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
