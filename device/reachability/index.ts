import {
  addEventListener,
  fetch as fetchState,
  type NetInfoState,
} from '@react-native-community/netinfo';

import type { Reachability, Reachable } from './types';

export const reachability: Reachability = {
  current: async () => reachable(await fetchState()),
  subscribe: (listener) => addEventListener((state) => listener(reachable(state))),
};

// "Connected" is the radio, "internet reachable" a probe that answers later: a phone on a Wi-Fi
// without internet is connected and still can't reach the service.
function reachable({ isConnected, isInternetReachable }: NetInfoState): Reachable {
  if (isConnected === null) return null;
  return isConnected && isInternetReachable !== false;
}
