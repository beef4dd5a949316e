import { useRef, useState } from 'react';

import { AccountLeft } from '@/core/api/account';

import { useClearOnReconnect } from './useClearOnReconnect';

/** The message of a failure for the user. Every error of the service has its own. */
export const messageOf = (failure: unknown, unknown = ''): string =>
  (failure as Error | null)?.message || unknown;

/**
 * Runs one action at a time and keeps the message of its failure. A second tap does nothing while
 * the first action is running, even before the button shows that.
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

  /** Returns whether the action succeeded. */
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
