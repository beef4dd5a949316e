import { useEffect, useState } from 'react';

import { serviceNow } from '@/core/api/serviceTime';

/** The service's time, read anew while it runs: what it sent grows old also without an answer. */
export function useServiceClock(everyMs: number, isRunning = true): number {
  const [now, setNow] = useState(serviceNow);
  useEffect(() => {
    if (!isRunning) return undefined;
    // After a pause it is late.
    const first = setTimeout(() =>
      setNow((last) => (serviceNow() - last < everyMs ? last : serviceNow())),
    );
    const timer = setInterval(() => setNow(serviceNow()), everyMs);
    return () => {
      clearTimeout(first);
      clearInterval(timer);
    };
  }, [everyMs, isRunning]);
  return now;
}
