import { appStateControls } from '@/device/app-state/index.simulated';
import { hasScreen } from '@/device/page';
import { askOnScreen } from '@/device/system-alert/dialog';

import { kept, onReset } from './phone';

/** "blocked": refused for good, only the phone's settings can change it. */
export type PermissionState = 'undetermined' | 'granted' | 'denied' | 'blocked';
export type PermissionAnswer = 'grant' | 'deny' | 'block';

/**
 * The question is a screen of the system's own: Android pauses the app behind it, and says the same as when
 * its owner leaves. Only the phone on the desk needs to tell the two apart, to draw them.
 */
const BEHIND_QUESTION = hasScreen ? 'inactive' : 'background';

let lastQuestion: Promise<void> = Promise.resolve();

/** The system asks one question after the other, whatever they are about. */
function inTurn(ask: () => Promise<void>): Promise<void> {
  const own = lastQuestion.then(ask);
  lastQuestion = own.catch(() => undefined);
  return own;
}

/**
 * One permission as the system keeps it. On a phone with a screen its owner answers; without one the
 * next answer is set beforehand, and is "grant" otherwise. After two refusals the system asks no more.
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
    // The phone's owner has left the app, so no question of it is shown.
    if (hasScreen && before === 'background') return;
    prompts.write(prompts.read() + 1);
    appStateControls.set(BEHIND_QUESTION);
    const answer = nextAnswer ?? (hasScreen ? await askOwner(question) : 'grant');
    nextAnswer = null;
    const isRefusedAgain = state.read() === 'denied';
    if (answer === 'grant') state.write('granted');
    else state.write(answer === 'block' || isRefusedAgain ? 'blocked' : 'denied');
    // The app comes back, unless its owner has left it while the question was open.
    if (appStateControls.current() === BEHIND_QUESTION) appStateControls.set(before);
  }

  return {
    current,
    state: () => state.read(),
    async request() {
      if (!current().granted && current().canAskAgain) {
        // Two requests at once meet one prompt.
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
    /** Counts a question that the capability shows by itself, such as the one for exact positions. */
    countPrompt: () => prompts.write(prompts.read() + 1),
  };
}

async function askOwner({ title, message }: { title: string; message: string }) {
  const answer = await askOnScreen({ title, message, choices: ['No permitir', 'Permitir'] });
  return answer === 'Permitir' ? 'grant' : 'deny';
}
