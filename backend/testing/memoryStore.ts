import { Unstorable } from '../store/store';
import type { Change, Store } from '../store/store';

/** What a database would keep, in memory; it may be told to fail. */
export function memoryStore() {
  const kept = new Map<string, Change>();
  const state = { isFull: false, refusedId: '', writes: 0 };
  const store: Store = {
    load: async () => JSON.parse(JSON.stringify([...kept.values()])),
    async write(changes) {
      // Some databases tell with a failure what was to be written.
      if (state.isFull) throw Object.assign(new Error('No space left'), { query: changes });
      if (changes.some(({ id }) => id === state.refusedId)) throw new Unstorable('Too long');
      state.writes += 1;
      for (const change of JSON.parse(JSON.stringify(changes)) as Change[]) {
        kept.set(`${change.kind}/${change.id}`, change);
      }
    },
    close: async () => undefined,
  };
  return { store, state };
}
