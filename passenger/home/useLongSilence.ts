import type { UseQueryResult } from '@tanstack/react-query';
import { useEffect, useRef, useState } from 'react';

/** One lost answer is no news. */
const PATIENCE_MS = 10_000;

/** Whether a live answer can't be had any more, and for so long that the last one is old. */
export function useLongSilence(
  asked: Pick<UseQueryResult, 'isError' | 'isPaused' | 'dataUpdatedAt'>,
) {
  const { isError, isPaused, dataUpdatedAt } = asked;
  // Without a connection the question doesn't fail: it waits.
  const hasFailed = isError || isPaused;
  const answeredAt = useRef(0);
  const [isLong, setIsLong] = useState(false);
  useEffect(() => {
    // Another place has no answer of its own yet, and shows the former one's.
    if (dataUpdatedAt > 0) answeredAt.current = dataUpdatedAt;
    if (!hasFailed) return undefined;
    const rest = answeredAt.current + PATIENCE_MS - Date.now();
    const timer = setTimeout(() => setIsLong(true), Math.max(0, rest));
    return () => {
      clearTimeout(timer);
      setIsLong(false);
    };
  }, [hasFailed, dataUpdatedAt]);
  return { hasFailed, isOutdated: hasFailed && isLong };
}
