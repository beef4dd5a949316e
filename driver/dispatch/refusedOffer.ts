import { follow, type Followed } from '@/core/tools/follow';

/** Long enough to read why the request couldn't be taken. */
const READ_MS = 4000;

interface Options<State> {
  store: Followed<State> & { getState(): State };
  /** The message that the screen shows now. */
  said(state: State): unknown;
  /** Whether another request is shown instead of this one. */
  hasNext(state: State, requestId: string): boolean;
  clear(): void;
}

/**
 * Clears the message about a request that can't be taken once the next request is shown. Otherwise
 * it would read as if it were about that one.
 */
export function createRefusedOffer<State>({ store, said, hasNext, clear }: Options<State>) {
  let refusal: { requestId: string; words: unknown; at: number } | null = null;
  return {
    /** Remembers that the current message is about this request. */
    note(requestId: string) {
      refusal = { requestId, words: said(store.getState()), at: performance.now() };
    },
    followNext: () =>
      follow(
        store,
        (state) =>
          refusal !== null &&
          Boolean(refusal.words) &&
          refusal.words === said(state) &&
          hasNext(state, refusal.requestId),
        (isDue) => {
          if (!isDue || !refusal) return undefined;
          const read = performance.now() - refusal.at;
          const timer = setTimeout(clear, Math.max(0, READ_MS - read));
          return () => clearTimeout(timer);
        },
      ),
  };
}
