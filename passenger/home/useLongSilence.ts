import type { UseQueryResult } from '@tanstack/react-query';
import { useEffect, useRef, useState } from 'react';

import { ageOf } from '@/core/tools/ageOf';

/** By then vehicles are elsewhere. */
export const LIVE_MS = 45_000;

/**
 * Whether a live answer can't be had any more, and for so long that the last one is old. One lost answer
 * is no news: the patience is that for two. A look that takes as long is silence, too. `isOld`: after a
 * pause, while the first look is still on its way.
 */
export function useLongSilence(
  asked: Pick<UseQueryResult, 'isError' | 'isPaused' | 'isFetching' | 'dataUpdatedAt'>,
  patienceMs: number,
) {
  const { isError, isPaused, isFetching, dataUpdatedAt } = asked;
  // Without a connection the question doesn't fail: it waits.
  const hasFailed = isError || isPaused;
  // The first answer gets as much patience as any other.
  const [openedAt] = useState(Date.now);
  const answeredAt = useRef(openedAt);
  const [isLong, setIsLong] = useState(false);
  // Another place has no answer of its own yet, and shows the former one's.
  if (dataUpdatedAt > 0) answeredAt.current = dataUpdatedAt;
  const isWaiting = hasFailed || isFetching;
  if (isLong && !isWaiting) setIsLong(false);
  useEffect(() => {
    if (!isWaiting) return undefined;
    const rest = patienceMs - (hasFailed ? ageOf(answeredAt.current) : 0);
    const timer = setTimeout(() => setIsLong(true), Math.max(0, rest));
    return () => clearTimeout(timer);
  }, [isWaiting, hasFailed, dataUpdatedAt, patienceMs]);
  return {
    hasFailed,
    isOutdated: isWaiting && isLong,
    isOld: ageOf(answeredAt.current) > LIVE_MS,
  };
}
