import { createListeners } from '@/device/listeners';
import { controls, onReset } from '@/device/simulated/phone';

import type { AppActivity, AppState } from './types';

const changes = createListeners<AppActivity>();
let activity: AppActivity = 'active';

export const appState: AppState = {
  current: () => activity,
  subscribe: changes.subscribe,
};

export const appStateControls = controls('appState', {
  /** Also changes without `set`: a tapped notification brings the app back to the front. */
  current: () => activity,
  set(next: AppActivity) {
    if (next === activity) return;
    activity = next;
    changes.emit(next);
  },
});

onReset(() => appStateControls.set('active'));
