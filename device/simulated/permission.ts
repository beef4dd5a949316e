import { appStateControls } from '@/device/app-state/index.simulated';
import { hasScreen } from '@/device/page';
import { askOnScreen } from '@/device/system-alert/dialog';

import { kept, onReset } from './phone';

/** "blocked": refused for good, only the phone's settings can change it. */
export type PermissionState = 'undetermined' | 'granted' | 'denied' | 'blocked';
export type PermissionAnswer = 'grant' | 'deny' | 'block';

/**
 * The question is a screen of the system. Android pauses the app behind it, and reports the same
 * state as when the user leaves the app. The phone on the desk uses another state, since it has to
 * draw the two differently.
 */
const BEHIND_QUESTION = hasScreen ? 'inactive' : 'background';

let lastQuestion: Promise<void> = Promise.resolve();

/** The system asks one question at a time, whatever it is about. */
function inTurn(ask: () => Promise<void>): Promise<void> {
  const own = lastQuestion.then(ask);
  lastQuestion = own.catch(() => undefined);
  return own;
}

/**
 * One permission, as the system keeps it. On a phone with a screen, the user answers. Without a
 * screen, a test can prepare the next answer, which is "grant" otherwise. After two refusals, the
 * system stops asking.
 */
export function simulatedPermission(name: string, question: { title: string; message: string }) {
  const state = kept<PermissionState>(`permission.${name}`, 'undetermined');
  const prompts = kept<number>(`prompts.${name}`, 0);
  let nextAnswer: PermissionAnswer | null = null;
  let asking: Promise<void> | null = null;
  onReset(() => {
    nextAnswer = null;
  });

  const current = () => {
    const status = state.read();
    return {
      granted: status === 'granted',
      canAskAgain: status !== 'blocked',
      status: status === 'blocked' ? 'denied' : status,
    };
  };

  async function ask() {
    const before = appStateControls.current();
    // The user has left the app, so its questions aren't shown.
    if (hasScreen && before === 'background') return;
    prompts.write(prompts.read() + 1);
    appStateControls.set(BEHIND_QUESTION);
    const answer = nextAnswer ?? (hasScreen ? await askOwner(question) : 'grant');
    nextAnswer = null;
    const isRefusedAgain = state.read() === 'denied';
    if (answer === 'grant') state.write('granted');
    else state.write(answer === 'block' || isRefusedAgain ? 'blocked' : 'denied');
    // The app comes back, unless the user has left it while the question was open.
    if (appStateControls.current() === BEHIND_QUESTION) appStateControls.set(before);
  }

  return {
    current,
    state: () => state.read(),
    async request() {
      if (!current().granted && current().canAskAgain) {
        // Two requests at the same time share one prompt.
        asking ??= inTurn(ask).finally(() => {
          asking = null;
        });
        await asking;
      }
      return current();
    },
    set: (next: PermissionState) => state.write(next),
    answerNext(answer: PermissionAnswer) {
      nextAnswer = answer;
    },
    promptsShown: () => prompts.read(),
    /**
     * Counts a question that the capability shows by itself, such as the one for exact positions.
     */
    countPrompt: () => prompts.write(prompts.read() + 1),
  };
}

async function askOwner({ title, message }: { title: string; message: string }) {
  const answer = await askOnScreen({ title, message, choices: ['No permitir', 'Permitir'] });
  return answer === 'Permitir' ? 'grant' : 'deny';
}
