/*
 * Reports the browser's onLine flag, read afresh at each call and event. Unsubscribing works only
 * with the same report function that was added.
 */
import type { Reachability } from './types';

export const reachability: Reachability = {
  current: async () => navigator.onLine,
  subscribe(listener) {
    const report = () => listener(navigator.onLine);
    window.addEventListener('online', report);
    window.addEventListener('offline', report);
    return () => {
      window.removeEventListener('online', report);
      window.removeEventListener('offline', report);
    };
  },
};
