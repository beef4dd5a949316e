import { shallow } from 'zustand/shallow';

/** A store made with `subscribeWithSelector`. */
export interface Followed<State> {
  subscribe<Value>(
    select: (state: State) => Value,
    listener: (value: Value) => void,
    options: { fireImmediately: boolean; equalityFn: (a: Value, b: Value) => boolean },
  ): () => void;
}

/** Calls `begin` now and for each new value, after ending what the last call has begun. */
export function follow<State, Value>(
  store: Followed<State>,
  select: (state: State) => Value,
  begin: (value: Value) => (() => void) | void,
): () => void {
  let end: (() => void) | void;
  const leave = store.subscribe(
    select,
    (value) => {
      end?.();
      end = begin(value);
    },
    { fireImmediately: true, equalityFn: shallow },
  );
  return () => {
    leave();
    end?.();
  };
}
