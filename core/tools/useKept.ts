import { useEffect, useState } from 'react';

/**
 * Reads something from the device once for each `key`. Undefined until the device has answered,
 * null if it has nothing or fails.
 *
 *     const mode = useKept(getPreferredMode);
 */
export function useKept<Value>(read: () => Promise<Value>, key = ''): Value | null | undefined {
  const [answer, setAnswer] = useState<{ key: string; value: Value | null }>();

  useEffect(() => {
    let isCurrent = true;
    read()
      .catch(() => null)
      .then((value) => isCurrent && setAnswer({ key, value }));
    return () => {
      isCurrent = false;
    };
  }, [read, key]);

  return answer?.key === key ? answer.value : undefined;
}
