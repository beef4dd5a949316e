import { useEffect, useEffectEvent, useState } from 'react';

import { useKeltoDriverRealtime } from '../realtime/KeltoDriverRealtimeProvider';

/** Runs at once and then every so often; never while the period is null. */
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
    /** The next run comes after a whole period. */
    postpone: () => setPauses((count) => count + 1),
  };
}

/** What the driver's channel tells makes a question to the service due. */
export function useChannelNews(reload: () => unknown) {
  const { event, connectionEpoch } = useKeltoDriverRealtime();
  const tell = useEffectEvent(() => {
    if (event || connectionEpoch > 0) reload();
  });
  useEffect(() => tell(), [event, connectionEpoch]);
}

export const isOperationPath = (path: string) => /^\/operation($|\?)/.test(path);
