import { appState } from '@/device/app-state';

/**
 * Calls `show` once the app is in front. Android never shows an alert that is requested while the
 * app is paused, and doesn't report that, so its answer would never come.
 */
export function inFront(show: () => void): void {
  if (appState.current() === 'active') {
    show();
    return;
  }
  const stop = appState.subscribe((activity) => {
    if (activity !== 'active') return;
    stop();
    show();
  });
}
