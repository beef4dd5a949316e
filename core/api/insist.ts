import { pause } from '@/core/tools/pause';
import { appState } from '@/device/app-state';
import { reachability } from '@/device/reachability';

import { rememberAccount } from './account';
import { ambiguousMatchingFailure } from './ambiguousFailure';
import { tell, type TellOptions } from './tell';

const FIRST_MS = 10_500;
const AGAIN_MS = 8000;
/** While a phone switches networks it has none for a moment, and every call fails at once. */
const RECOVERS_MS = 1500;

/**
 * Sends a user's action, and sends it again if the answer was lost: the second answer shows what
 * became of it. Only for actions that the service applies once, even if they arrive twice. Both
 * tries and the pause together have the time limit of a single `tell`.
 *
 * In a pocketed phone, no timer runs, so a pause would last until the user looks at it again.
 * There, the action is sent again at once, and once more when the phone has found a network.
 */
export async function insist<Answer = unknown>(
  path: string,
  body: object = {},
  { method }: Pick<TellOptions, 'method'> = {},
): Promise<Answer> {
  const mustBeSame = rememberAccount();
  async function again(failure: unknown, watch: Watch) {
    if (!ambiguousMatchingFailure(failure)) throw failure;
    await recovery(watch);
    await mustBeSame();
    return tell<Answer>(path, body, { method, timeout: AGAIN_MS });
  }
  return tell<Answer>(path, body, { method, timeout: FIRST_MS })
    .catch((failure) => again(failure, watchPocket))
    .catch((failure) => {
      if (appState.current() !== 'background') throw failure;
      return again(failure, watchNetwork);
    });
}

/** Calls `end` when a pause should end early. Returns a function that stops watching. */
type Watch = (end: () => void) => () => void;

async function recovery(watch: Watch): Promise<void> {
  let stop = () => {};
  const isOver = new Promise<void>((resolve) => {
    stop = watch(resolve);
  });
  await Promise.race([pause(RECOVERS_MS), isOver]);
  stop();
}

const watchPocket: Watch = (end) => {
  const look = () => appState.current() === 'background' && end();
  look();
  return appState.subscribe(look);
};

const watchNetwork: Watch = (end) => {
  let isNews = false; // at first, the phone repeats its last report
  const stop = reachability.subscribe((isReachable) => isNews && isReachable && end());
  isNews = true;
  return stop;
};
