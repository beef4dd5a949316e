import type { AppState } from './types';

export const appState: AppState = {
  current: () => (document.visibilityState === 'hidden' ? 'background' : 'active'),
  subscribe(listener) {
    const report = () => listener(appState.current());
    document.addEventListener('visibilitychange', report);
    return () => document.removeEventListener('visibilitychange', report);
  },
};
