import { ambiguousMatchingFailure } from '@/core/api/ambiguousFailure';
import { messageOf } from '@/core/tools/useAction';
import { within } from '@/core/tools/within';

import type { Refresh } from './refresh';
import type { OperationServices } from './services';
import type { OperationState, OperationStore, Question } from './state';
import { speak } from './toast';

/** What the driver's actions work with. */
export interface ActionTools extends Pick<Refresh, 'refresh' | 'change'> {
  unitId: string;
  store: OperationStore;
  services: OperationServices;
  get(): OperationState;
  set(patch: Partial<OperationState>): void;
  /** Shows the result of the driver's action. */
  say(text: string): void;
  /** Shows why the driver's action failed. This message stays until it is read. */
  sayFailed(text: string): void;
  /**
   * Refreshes after an action. It waits only a few seconds, so that the screen isn't blocked if the
   * connection has died meanwhile.
   */
  look(): Promise<void>;
  /**
   * Shows what went wrong, and refreshes. If only the answer was lost, the action may have worked,
   * so the message disappears once the journey has changed.
   */
  complain(failure: unknown, unknown: string): void;
  /** Asks the driver a question. If another one is still open, that one is answered with no. */
  ask(question: Question): Promise<boolean>;
  answer(isYes: boolean): void;
  /**
   * Marks the screen as busy while an action runs, which disables most buttons. Clears the last
   * message first.
   */
  busyWhile<Answer>(action: () => Promise<Answer>): Promise<Answer>;
}

const LOOK_MS = 4000;

export function createActionTools(
  store: OperationStore,
  services: OperationServices,
  { refresh, change }: Refresh,
): ActionTools {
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
    say: (text) => void speak(store, 'action', text),
    sayFailed: (text) => void speak(store, 'failedAction', text),
    look: () => within(LOOK_MS, refresh()).catch(() => undefined),
    complain(failure, unknown) {
      const before = stopsIn(store.getState());
      const complaint = speak(store, 'failedAction', messageOf(failure, unknown));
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
      // If a name ends with a full stop, such as "Milagros A.", the sentence needs no second one.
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
