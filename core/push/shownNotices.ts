import { appState } from '@/device/app-state';
import { notifications } from '@/device/notifications';

const CLEAR_MS = 15 * 60_000;

/**
 * Removes the app's notifications while it is in front, where its screens show the same. A phone
 * shows only a limited number, and a driver may have the app in front for a whole workday: the next
 * request would then be silent. Returns a function that stops this.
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
