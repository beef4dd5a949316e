import { AppState as NativeAppState, type AppStateStatus } from 'react-native';

import type { AppActivity, AppState } from './types';

export const appState: AppState = {
  current: () => activity(NativeAppState.currentState),
  subscribe(listener) {
    const subscription = NativeAppState.addEventListener('change', (status) =>
      listener(activity(status)),
    );
    return () => subscription.remove();
  },
};

// Any other word of the system ("unknown" before its first report, "extension") counts as active.
function activity(status: AppStateStatus | null): AppActivity {
  return status === 'background' || status === 'inactive' ? status : 'active';
}
