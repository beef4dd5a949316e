import { useAction } from './useAction';
import { within } from './within';

/** The buttons are back after this time at the latest, even when the line dies before things are read again. */
const LOOK_MS = 4000;

/**
 * For answers to what somebody else may have changed meanwhile, such as a passenger's wish. The answer is
 * sent once, then `refresh` reads how things stand. So it does after a failure: the wish may have been
 * withdrawn, or the answer arrived and only its receipt was lost. `run` is for what the service isn't told.
 */
export function useAnswer(refresh: () => Promise<unknown>, unknownFailure = '') {
  const { busy, error, setError, run } = useAction();

  /** Without the driver's yes to `confirm` nothing is sent. */
  const answer = (send: () => Promise<unknown>, confirm?: () => Promise<boolean>) =>
    run(async () => {
      if (confirm && !(await confirm())) return;
      try {
        await send();
      } catch (failure) {
        void refresh().catch(() => undefined);
        throw failure;
      }
      await within(LOOK_MS, refresh()).catch(() => undefined);
    }, unknownFailure);
  return { busy, error, setError, run, answer };
}
