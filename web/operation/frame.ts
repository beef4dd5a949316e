import { AccountLeft } from '@/core/api/account';
import { serviceNow } from '@/core/api/serviceTime';
import { messageOf } from '@/core/tools/useAction';
import { within } from '@/core/tools/within';
import { showKeltoAlert } from '@/core/ui/dialogs';

import { isInControl, isOperable, isOwned } from './figures';
import { INSTRUCTIONS, instructionToStop } from './instructions';
import { readUnit, type Refresh } from './refresh';
import { matchesWebSession, safeWebStop, validWebFix } from './rules';
import { NO_OFFERS, type WebState, type WebStore } from './state';

/**
 * How long the buttons wait for the result of an action. After that they work again, in case the
 * connection has died meanwhile.
 */
const LOOK_MS = 6000;

interface Action {
  /**
   * Asks the driver first. Meanwhile, the page keeps sending the position. If they say no, the
   * action ends without a message.
   */
  agrees?: () => Promise<boolean>;
  act: () => Promise<unknown>;
}

export type Frame = ReturnType<typeof createFrame>;

/**
 * What all actions have in common. Only one runs at a time, and only in the page that controls the
 * workday. Each is checked against the service before it is sent, and the page is refreshed at the
 * end.
 */
export function createFrame(store: WebStore, owner: string, looks: Refresh) {
  const { getState: get, setState: set } = store;

  const say = (message: string) => set({ message });

  /**
   * Shows why an action failed. A notification can open another screen while a question is still
   * open. A driver who answers it there doesn't see this screen's messages, and would believe that
   * the action was done.
   */
  function tellFailure(message: string, failure?: unknown): void {
    say(message);
    if (get().focused || failure instanceof AccountLeft) return;
    void showKeltoAlert({
      title: 'No pudimos confirmarlo',
      message: INSTRUCTIONS.connect,
      tone: 'warning',
    });
  }

  async function run({ agrees, act }: Action): Promise<void> {
    if (get().isActing || !mayBegin()) return;
    set({ isActing: true, message: '' });
    try {
      // The question may have been open for a long time, so check the page again.
      if (!agrees || ((await agrees()) && mayBegin())) await work(act);
    } finally {
      set({ isActing: false });
    }
  }

  function mayBegin(): boolean {
    const isReady = isInControl(get());
    if (!isReady) tellFailure(INSTRUCTIONS.connect);
    return isReady;
  }

  async function work(act: Action['act']): Promise<void> {
    looks.hold(true);
    set({ busy: true });
    try {
      await act();
    } catch (failure) {
      tellFailure(messageOf(failure, 'No pudimos completar la operación.'), failure);
    } finally {
      looks.hold(false);
      set({ loadedAt: 0, ...NO_OFFERS });
      // Until the result is shown, the buttons are still those of the step that has just been done.
      await within(LOOK_MS, looks.refreshUnit()).catch(() => undefined);
      set({ busy: false });
    }
  }

  /**
   * Asks a question in the middle of an action. Meanwhile, the page keeps sending the unit's
   * position.
   */
  async function whileAsking<Answer>(question: () => Promise<Answer>): Promise<Answer> {
    looks.hold(false);
    try {
      return await question();
    } finally {
      looks.hold(true);
    }
  }

  /** Loads the unit's current state. Rejects if this page may no longer act for it. */
  async function verify({ isStrict = true } = {}) {
    if (!isInControl(get()) || !isOwned(get())) {
      throw new Error('Esta pestaña no controla la jornada.');
    }
    if (isStrict && !isReady(get())) {
      throw new Error(INSTRUCTIONS.recover);
    }
    const { operation, journey, sessionId } = await readUnit(owner, get().unitId);
    if (!matchesWebSession(sessionId, operation.session?.id)) {
      throw new Error('La jornada cambió en otro dispositivo. Actualiza antes de continuar.');
    }
    if (!isInControl(get())) throw new Error('Vuelve a abrir la operación.');
    const isRunning = journey?.status === 'ACTIVE' && operation.unit.status === 'ACTIVE';
    if (isStrict && !(isRunning && isReady(get()))) {
      throw new Error('La jornada o el GPS ya no están activos.');
    }
    return { operation, journey };
  }

  /** The last check before sending something for which the unit must stand still. */
  function mustStand(otherwise: string): void {
    const isSafe = safeWebStop(get().fix, serviceNow());
    if (!isSafe) throw new Error(instructionToStop(get(), otherwise));
    if (!isInControl(get()) || !isOwned(get())) throw new Error(otherwise);
  }

  function mustBeSeen(): void {
    if (!isInControl(get()) || !validWebFix(get().fix, serviceNow())) {
      throw new Error('GPS no disponible.');
    }
  }

  return { store, get, set, say, run, verify, whileAsking, mustStand, mustBeSeen };
}

const isReady = (state: WebState) => isOperable({ ...state, nowMs: serviceNow() });
