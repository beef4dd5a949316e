import { ALL_PAST, PICTURE, Unstorable } from '../store/store';
import type { Change, Store } from '../store/store';

const copy = (changes: readonly Change[]): Change[] => JSON.parse(JSON.stringify(changes));

/** A store in memory. `state` can make it fail. */
export function memoryStore() {
  const kept = new Map<string, Change>();
  const state = { isFull: false, refusedId: '', writes: 0 };
  const store: Store = {
    load: async () => copy([...kept.values()].filter(({ pastOf }) => !pastOf)),
    picture: async (id) => kept.get(`${PICTURE}/${id}`)?.document ?? null,
    pastOf: async (accountId) =>
      copy([...kept.values()].filter((each) => each.pastOf === accountId)),
    async write(changes) {
      // Some databases add the data that should have been written to their errors.
      if (state.isFull) throw Object.assign(new Error('No space left'), { query: changes });
      if (changes.some(({ id }) => id === state.refusedId)) throw new Unstorable('Too long');
      state.writes += 1;
      for (const change of copy(changes)) {
        if (change.kind === ALL_PAST) {
          for (const [key, { pastOf }] of kept) if (pastOf) kept.delete(key);
        }
        const key = `${change.kind}/${change.id}`;
        kept.set(key, { pastOf: kept.get(key)?.pastOf, ...change });
      }
    },
    close: async () => undefined,
  };
  return { store, state };
}
