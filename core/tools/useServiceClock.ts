import { startTransition, useEffect, useState } from 'react';

import { onServiceTimeMoved, serviceNow } from '@/core/api/serviceTime';

/**
 * The service's time, read anew while it runs: what it sent grows old also without an answer. Nobody waits
 * for a second to be drawn: a touch may come in between.
 */
export function useServiceClock(everyMs: number, isRunning = true): number {
  const [now, setNow] = useState(serviceNow);
  useEffect(() => {
    if (!isRunning) return undefined;
    const look = () => startTransition(() => setNow(serviceNow()));
    const isLate = (last: number) => Math.abs(serviceNow() - last) >= everyMs;
    // After a pause.
    const first = setTimeout(() =>
      startTransition(() => setNow((last) => (isLate(last) ? serviceNow() : last))),
    );
    const timer = setInterval(look, everyMs);
    const leave = onServiceTimeMoved(look);
    return () => {
      clearTimeout(first);
      clearInterval(timer);
      leave();
    };
  }, [everyMs, isRunning]);
  return now;
}
