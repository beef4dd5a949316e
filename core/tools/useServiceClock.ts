import { startTransition, useEffect, useState } from 'react';

import { serviceNow } from '@/core/api/serviceTime';

/**
 * The service's time, read anew while it runs: what it sent grows old also without an answer. Nobody waits
 * for a second to be drawn: a touch may come in between.
 */
export function useServiceClock(everyMs: number, isRunning = true): number {
  const [now, setNow] = useState(serviceNow);
  useEffect(() => {
    if (!isRunning) return undefined;
    const look = (after = 0) =>
      startTransition(() => setNow((last) => (serviceNow() - last < after ? last : serviceNow())));
    // After a pause it is late.
    const first = setTimeout(look, 0, everyMs);
    const timer = setInterval(look, everyMs);
    return () => {
      clearTimeout(first);
      clearInterval(timer);
    };
  }, [everyMs, isRunning]);
  return now;
}
