import { createSignal } from '@/device/signal';
import { controls, onReset } from '@/device/simulated/phone';

import type { Reachability, Reachable } from './types';

const changes = createSignal<Reachable>();
const connectedFetch = globalThis.fetch;
let reachable: Reachable = true;

export const reachability: Reachability = {
  current: async () => reachable,
  subscribe: changes.subscribe,
};

export const reachabilityControls = controls('reachability', {
  /** Without a connection the app's requests really fail, as they would on a phone. */
  set(next: Reachable) {
    if (next === reachable) return;
    reachable = next;
    globalThis.fetch =
      next === false
        ? () => Promise.reject(new TypeError('Network request failed'))
        : connectedFetch;
    changes.emit(next);
  },
});

onReset(() => reachabilityControls.set(true));
