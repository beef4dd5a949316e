import { startTransition, useEffect, useState } from 'react';

import { onServiceTimeMoved, serviceNow } from '@/core/api/serviceTime';
import { appState } from '@/device/app-state';

/**
 * The service's time, updated every `everyMs`, so that old data looks old even without a new
 * answer. It renders as a transition, so that touches never wait for it.
 */
export function useServiceClock(everyMs: number, isRunning = true): number {
  const [now, setNow] = useState(serviceNow);
  useEffect(() => {
    if (!isRunning) return undefined;
    const look = () => startTransition(() => setNow(serviceNow()));
    const isLate = (last: number) => Math.abs(serviceNow() - last) >= everyMs;
    // After a pause, the time on the screen is outdated.
    const first = setTimeout(() =>
      startTransition(() => setNow((last) => (isLate(last) ? serviceNow() : last))),
    );
    const timer = setInterval(look, everyMs);
    const leave = onServiceTimeMoved(look);
    // The timer stands still while the phone sleeps, perhaps until the next day.
    const leaveApp = appState.subscribe((activity) => activity === 'active' && look());
    return () => {
      clearTimeout(first);
      clearInterval(timer);
      leave();
      leaveApp();
    };
  }, [everyMs, isRunning]);
  return now;
}
