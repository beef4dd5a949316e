import { addEventListener, fetch as fetchState } from '@react-native-community/netinfo';

import type { Reachability } from './types';

// This reports only whether the phone is connected to a network. The system's own check of the
// internet can also fail where the service is reachable.
export const reachability: Reachability = {
  current: async () => (await fetchState()).isConnected,
  subscribe: (listener) => addEventListener(({ isConnected }) => listener(isConnected)),
};
