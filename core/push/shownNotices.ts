import { appState } from '@/device/app-state';
import { notifications } from '@/device/notifications';

const CLEAR_MS = 15 * 60_000;

/**
 * Takes the app's notices away while it is in front, where its screens tell the same. The phone shows only
 * so many, and a driver may have the road in front for a whole day: the next request would be silent.
 * Returns the way to stop.
 */
export function clearShownNotices(): () => void {
  const clear = () => {
    if (appState.current() === 'active') notifications.clearShown().catch(() => undefined);
  };
  clear();
  const timer = setInterval(clear, CLEAR_MS);
  const stop = appState.subscribe(clear);
  return () => {
    clearInterval(timer);
    stop();
  };
}
