import { useAction } from './useAction';

/**
 * A driver's answer to what a passenger asks for: sent once, then the journey is read again. After a
 * failure too, since the passenger may have withdrawn it meanwhile.
 */
export function useAnswer(refresh: () => Promise<unknown>, unknownFailure = '') {
  const { busy, error, run } = useAction();

  /** Without the driver's yes to `confirm` nothing is sent. */
  const answer = (send: () => Promise<unknown>, confirm?: () => Promise<boolean>) =>
    run(async () => {
      if (confirm && !(await confirm())) return;
      try {
        await send();
        await refresh();
      } catch (failure) {
        await refresh().catch(() => undefined);
        throw failure;
      }
    }, unknownFailure);
  return { busy, error, answer };
}
