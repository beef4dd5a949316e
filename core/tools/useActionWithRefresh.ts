import { useAction } from './useAction';
import { within } from './within';

/**
 * Once the answer has been sent, the buttons work again after this time at the latest, even if the
 * connection dies meanwhile.
 */
const LOOK_MS = 4000;

/**
 * For answers to something that another person may have changed in the meantime, such as a
 * passenger's wish. The answer is sent once, then `refresh` loads the current state. It does so
 * after a failure too: the wish may have been withdrawn, or the answer arrived and only its receipt
 * was lost. Use `run` for actions that change nothing at the service.
 */
export function useActionWithRefresh(refresh: () => Promise<unknown>, unknownFailure = '') {
  const { busy, error, setError, run } = useAction();

  /** If there is a `confirm`, the answer is only sent after the driver's yes. */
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
