import { hasScreen } from '@/device/page';
import { controls, kept, onReset } from '@/device/simulated/phone';
import { askOnScreen } from '@/device/system-alert/dialog';

import type { BiometricAnswer, BiometricHardware, BiometricPrompt, Biometrics } from './types';

// After this many wrong fingers, Android accepts none for half a minute.
const MOST_TRIES = 5;
const LOCKOUT_MS = 30_000;

const hardware = kept<BiometricHardware>('biometrics', {
  present: true,
  enrolled: true,
  kinds: ['fingerprint'],
  strong: true,
});
const lockedUntil = kept('biometricsLockedUntil', 0);
const isLockedOut = () => Date.now() < lockedUntil.read();
const prompts: BiometricPrompt[] = [];
let nextAnswer: string | null = null;
let isAsking = false;
onReset(() => {
  prompts.length = 0;
  nextAnswer = null;
});

export const biometrics: Biometrics = {
  hardware: async () => hardware.read(),

  async prompt(prompt) {
    const { present, enrolled, strong } = hardware.read();
    if (!present || !enrolled || !strong) return { success: false, code: 'not_available' };
    if (isLockedOut()) return { success: false, code: 'lockout' };
    if (isAsking) return { success: false, code: 'app_cancel' };
    prompts.push(prompt);
    isAsking = true;
    const answer = nextAnswer ?? (hasScreen ? await askOwner(prompt) : 'match');
    isAsking = false;
    nextAnswer = null;
    return toAnswer(answer);
  },
};

const toAnswer = (answer: string): BiometricAnswer =>
  answer === 'match' ? { success: true } : { success: false, code: answer };

/** The prompt stays open after a wrong finger, until there have been too many of them. */
async function askOwner({ title, subtitle, description, cancelLabel }: BiometricPrompt) {
  const [fits, stranger] = ['Poner mi dedo', 'Poner otro dedo'];
  for (let tries = 0; tries < MOST_TRIES; tries += 1) {
    const lines = [subtitle, description, tries > 0 && 'No reconocemos esta huella.'];
    const choice = await askOnScreen({
      title,
      message: lines.filter(Boolean).join('\n'),
      choices: [cancelLabel, stranger, fits],
    });
    if (choice === fits) return 'match';
    if (choice === cancelLabel) return 'user_cancel';
  }
  lockedUntil.write(Date.now() + LOCKOUT_MS);
  return 'lockout';
}

export const biometricsControls = controls('biometrics', {
  hardware: () => hardware.read(),
  setHardware: (change: Partial<BiometricHardware>) =>
    hardware.write({ ...hardware.read(), ...change }),
  /**
   * The result of the next prompt: "match", or the system's code for a failure, such as
   * "user_cancel".
   */
  answerNext(answer: string) {
    nextAnswer = answer;
  },
  prompts: () => [...prompts],
  isLockedOut,
  /** Locks the reader, as after too many wrong fingers. The lock ends by itself. */
  setLockedOut: (next: boolean) => lockedUntil.write(next ? Date.now() + LOCKOUT_MS : 0),
});
