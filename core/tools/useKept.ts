import { useEffect, useState } from 'react';

/**
 * What the device keeps, read once for each `key`: undefined until it has answered, null when it keeps
 * nothing or fails.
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
