import { addEventListener, fetch as fetchState } from '@react-native-community/netinfo';

import type { Reachability } from './types';

// Only whether the phone is connected: the system's probe of the internet also fails where the service
// can be reached.
export const reachability: Reachability = {
  current: async () => (await fetchState()).isConnected,
  subscribe: (listener) => addEventListener(({ isConnected }) => listener(isConnected)),
};
