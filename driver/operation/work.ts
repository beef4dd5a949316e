import { ambiguousMatchingFailure } from '@/core/api/ambiguousFailure';
import { messageOf } from '@/core/tools/useAction';
import { within } from '@/core/tools/within';

import type { Refresh } from './refresh';
import type { OperationServices } from './services';
import type { OperationState, OperationStore, Question } from './state';
import { speak } from './toast';

/** What the driver's actions work with. */
export interface Work extends Pick<Refresh, 'refresh' | 'change'> {
  unitId: string;
  store: OperationStore;
  services: OperationServices;
  get(): OperationState;
  set(patch: Partial<OperationState>): void;
  /** What became of the driver's deed. */
  say(text: string): void;
  /** The same for a deed that was not done: it stays until it is read. */
  sayFailed(text: string): void;
  /**
   * Reads what a deed has changed. It doesn't wait for ever: if the connection has died since, the screen is
   * free again all the same.
   */
  look(): Promise<void>;
  /**
   * Says what went wrong, and then reads how things stand. When only the answer was lost, the deed may
   * be done all the same: the message leaves once the journey has moved on.
   */
  complain(failure: unknown, unknown: string): void;
  /** One question at a time: a new one answers the last with no. */
  ask(question: Question): Promise<boolean>;
  answer(isYes: boolean): void;
  /**
   * Marks the screen as busy while an action runs, so that most buttons rest, and clears the last message
   * first.
   */
  busyWhile<Answer>(action: () => Promise<Answer>): Promise<Answer>;
}

const LOOK_MS = 4000;

export function createWork(
  store: OperationStore,
  services: OperationServices,
  { refresh, change }: Refresh,
): Work {
  let settle: ((isYes: boolean) => void) | null = null;
  let running = 0;

  function answer(isYes: boolean) {
    const asked = settle;
    settle = null;
    store.setState({ question: null });
    asked?.(isYes);
  }

  return {
    unitId: store.getState().unitId,
    store,
    services,
    refresh,
    change,
    get: store.getState,
    set: store.setState,
    say: (text) => void speak(store, 'deed', text),
    sayFailed: (text) => void speak(store, 'failedDeed', text),
    look: () => within(LOOK_MS, refresh()).catch(() => undefined),
    complain(failure, unknown) {
      const before = stopsIn(store.getState());
      const complaint = speak(store, 'failedDeed', messageOf(failure, unknown));
      void refresh();
      if (!ambiguousMatchingFailure(failure)) return;
      const end = store.subscribe(clearWhenDone);

      function clearWhenDone(state: OperationState) {
        const isShown = state.toast === complaint;
        if (isShown && stopsIn(state) === before) return;
        end();
        if (isShown) store.setState({ toast: null });
      }
    },
    answer,
    ask: (question) => {
      answer(false);
      // Many a name ends with a full stop of its own, as "Milagros A.": the sentence then needs no second
      // one.
      const message = question.message.replace(/(?<!\.)\.\.(?!\.)/g, '.');
      store.setState({ question: { ...question, message } });
      return new Promise((resolve) => {
        settle = resolve;
      });
    },
    async busyWhile(action) {
      running += 1;
      store.setState({ busy: true, toast: null });
      try {
        return await action();
      } finally {
        running -= 1;
        store.setState({ busy: running > 0 });
      }
    },
  };
}

const stopsIn = ({ journey }: OperationState) =>
  journey?.stops
    .map(({ id, status, paymentStatus }) => `${id} ${status} ${paymentStatus}`)
    .join() ?? '';
