import { createListeners } from '@/device/listeners';
import { controls, onReset } from '@/device/simulated/phone';

import type { Reachability, Reachable } from './types';

const changes = createListeners<Reachable>();
const connectedFetch = globalThis.fetch;
let reachable: Reachable = true;

const lost = () => new TypeError('Network request failed');

/** As on phones: an answer is there once all of it is, and a connection lost meanwhile takes it along. */
globalThis.fetch = async (...request) => {
  if (reachable === false) throw lost();
  let stopWaiting = () => {};
  const cut = new Promise<never>((_resolve, reject) => {
    stopWaiting = changes.subscribe((now) => now === false && reject(lost()));
  });
  try {
    return await Promise.race([connectedFetch(...request).then(whole), cut]);
  } finally {
    stopWaiting();
  }
};

async function whole(answer: Response): Promise<Response> {
  const body = await answer.arrayBuffer().catch((error: Error) => {
    throw error.name === 'AbortError' ? error : lost();
  });
  return new Response(body.byteLength > 0 ? body : null, answer);
}

export const reachability: Reachability = {
  current: async () => reachable,
  subscribe: changes.subscribe,
};

export const reachabilityControls = controls('reachability', {
  /** Without a connection the app's requests really fail, as they would on a phone. */
  set(next: Reachable) {
    if (next === reachable) return;
    reachable = next;
    changes.emit(next);
  },
});

onReset(() => reachabilityControls.set(true));
