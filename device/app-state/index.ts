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

// Any other status of the system counts as active, such as "unknown" before its first report.
function activity(status: AppStateStatus | null): AppActivity {
  return status === 'background' || status === 'inactive' ? status : 'active';
}
