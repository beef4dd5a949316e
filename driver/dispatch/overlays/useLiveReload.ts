import { useEffect, useEffectEvent, useState } from 'react';

import { forgetMissingUnit } from '../activeUnit';
import { useKeltoDriverRealtime } from '../realtime/KeltoDriverRealtimeProvider';

/** Calls `run` at once and then after each period. It never does so while the period is null. */
export function usePolling(run: () => unknown, periodMs: number | null) {
  const [pauses, setPauses] = useState(0);
  const poll = useEffectEvent(run);
  useEffect(() => {
    if (periodMs !== null) poll();
  }, [periodMs]);
  useEffect(() => {
    if (periodMs === null) return undefined;
    const timer = setInterval(() => poll(), periodMs);
    return () => clearInterval(timer);
  }, [periodMs, pauses]);
  return {
    /** Makes the next run wait for a whole period. */
    postpone: () => setPauses((count) => count + 1),
  };
}

/** Calls `reload` after each event on the driver's channel and after each new connection. */
export function useChannelNews(reload: () => unknown) {
  const { event, connectionEpoch } = useKeltoDriverRealtime();
  const tell = useEffectEvent(() => {
    if (!event && connectionEpoch === 0) return;
    forgetMissingUnit();
    reload();
  });
  useEffect(() => tell(), [event, connectionEpoch]);
}

export const isOperationPath = (path: string) => /^\/operation($|\?)/.test(path);
