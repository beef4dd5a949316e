import type { UseQueryResult } from '@tanstack/react-query';
import { useEffect, useRef, useState } from 'react';

import { ageOf } from '@/core/tools/ageOf';

/**
 * Whether a live answer can't be had any more, and for so long that the last one is old. One lost answer
 * is no news: the patience is that for two.
 */
export function useLongSilence(
  asked: Pick<UseQueryResult, 'isError' | 'isPaused' | 'dataUpdatedAt'>,
  patienceMs: number,
) {
  const { isError, isPaused, dataUpdatedAt } = asked;
  // Without a connection the question doesn't fail: it waits.
  const hasFailed = isError || isPaused;
  // The first answer gets as much patience as any other.
  const [openedAt] = useState(Date.now);
  const answeredAt = useRef(openedAt);
  const [isLong, setIsLong] = useState(false);
  useEffect(() => {
    // Another place has no answer of its own yet, and shows the former one's.
    if (dataUpdatedAt > 0) answeredAt.current = dataUpdatedAt;
    if (!hasFailed) return undefined;
    const rest = patienceMs - ageOf(answeredAt.current);
    const timer = setTimeout(() => setIsLong(true), Math.max(0, rest));
    return () => {
      clearTimeout(timer);
      setIsLong(false);
    };
  }, [hasFailed, dataUpdatedAt, patienceMs]);
  return { hasFailed, isOutdated: hasFailed && isLong };
}
