import type { UseQueryResult } from '@tanstack/react-query';
import { useEffect, useRef, useState } from 'react';

import { ageOf } from '@/core/tools/ageOf';

/**
 * After this time, the vehicles are elsewhere, and their last positions no longer count as live.
 */
export const LIVE_MS = 45_000;

/**
 * Tells when the service has been silent for so long that its last answer is outdated. `patienceMs`
 * should cover two requests, since one lost answer doesn't matter. A request that takes that long
 * counts as silence, too.
 *
 * `isOld`: whether the last answer no longer counts as live, for example after a pause.
 */
export function useLongSilence(
  asked: Pick<UseQueryResult, 'isError' | 'isPaused' | 'isFetching' | 'dataUpdatedAt'>,
  patienceMs: number,
) {
  const { isError, isPaused, isFetching, dataUpdatedAt } = asked;
  // Without a connection, the query doesn't fail but waits.
  const hasFailed = isError || isPaused;
  // Wait for the first answer as long as for any other.
  const [openedAt] = useState(Date.now);
  const answeredAt = useRef(openedAt);
  const [isLong, setIsLong] = useState(false);
  // For a new place, this is 0 until its first answer arrives. Until then, the last place's answer
  // is shown.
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
