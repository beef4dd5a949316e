import { appState } from '@/device/app-state';

/**
 * Does it once the app is in front. Android shows no alert that is asked for while the app is paused, not
 * even later, and never says so: whoever waits for its answer would wait for ever.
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
