import { follow, type Followed } from '@/core/tools/follow';

/** Long enough to read why nothing came of a press. */
const READ_MS = 4000;

interface Options<State> {
  store: Followed<State> & { getState(): State };
  /** What the screen says now. */
  said(state: State): unknown;
  /** Another request shows, and no longer this one. */
  hasNext(state: State, requestId: string): boolean;
  clear(): void;
}

/**
 * Clears the message why a request can't be taken as soon as the next request shows: above that one, it would
 * read as if that one were gone.
 */
export function createRefusedOffer<State>({ store, said, hasNext, clear }: Options<State>) {
  let refusal: { requestId: string; words: unknown; at: number } | null = null;
  return {
    /** Remembers that the message that shows now is about this request. */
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
