import { useAction } from './useAction';
import { within } from './within';

/** After an answer the line is good; should it die just then, the card gives its buttons back all the same. */
const LOOK_MS = 4000;

/**
 * An answer to what somebody else may have changed meanwhile, such as a passenger's wish: sent once, then
 * things are read again. After a failure too, which is told first: the wish may have been withdrawn, or the
 * answer was taken and only the word of it lost. `run` is for what changes nothing at the service.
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
