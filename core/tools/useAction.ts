import { useRef, useState } from 'react';

import { AccountLeft } from '@/core/api/account';

import { useClearOnReconnect } from './useClearOnReconnect';

/** The words of a failure for the user; every error of the service brings its own. */
export const messageOf = (failure: unknown, unknown = ''): string =>
  (failure as Error | null)?.message || unknown;

/**
 * One action at a time, with its failure: a second tap changes nothing while the first is on its way,
 * also before the button shows it.
 *
 *     const { busy, error, run } = useAction();
 *     const save = () => run(() => api('/…'), 'No pudimos guardar.');
 */
export function useAction() {
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState('');
  const [failedAt, setFailedAt] = useState(0);
  const isRunning = useRef(false);
  useClearOnReconnect(error, () => setError(''));

  /** True when the action was done. */
  async function run(action: () => unknown, unknownFailure = ''): Promise<boolean> {
    if (isRunning.current) return false;
    isRunning.current = true;
    setBusy(true);
    setError('');
    try {
      await action();
      return true;
    } catch (failure) {
      if (!(failure instanceof AccountLeft)) {
        setError(messageOf(failure, unknownFailure));
        setFailedAt(Date.now());
      }
      return false;
    } finally {
      isRunning.current = false;
      setBusy(false);
    }
  }
  return { busy, error, failedAt, setError, run };
}
