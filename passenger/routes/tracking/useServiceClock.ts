import { useIsFocused } from 'expo-router';
import { useEffect, useState } from 'react';

import { serviceNow } from '@/core/api/serviceTime';

/** The service's time, read anew every few seconds while the screen is the one on top. */
export function useServiceClock(everyMs = 5000): number {
  const [now, setNow] = useState(serviceNow);
  const isOnTop = useIsFocused();
  useEffect(() => {
    if (!isOnTop) return undefined;
    const timer = setInterval(() => setNow(serviceNow()), everyMs);
    return () => clearInterval(timer);
  }, [isOnTop, everyMs]);
  return now;
}
