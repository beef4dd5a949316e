import { createListeners } from '@/device/listeners';
import { hasScreen } from '@/device/page';
import { controls, onReset } from '@/device/simulated/phone';

import type { Reachability, Reachable } from './types';

const changes = createListeners<Reachable>();
const connectedFetch = globalThis.fetch;
let reachable: Reachable = true;

const lost = () => new TypeError('Network request failed');

/**
 * As on phones, a response arrives only once it is complete, and is lost if the connection drops
 * before that.
 */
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

/** Nothing listens at this address, so requests to it fail as they do without a network. */
const NOWHERE = '127.0.0.1:9';
const sockets = new Set<WebSocket>();

// Keep track of the sockets, to close them when the connection is lost. Otherwise, the service
// would still hear a phone without a connection.
if (hasScreen) {
  globalThis.WebSocket = class extends WebSocket {
    constructor(address: string | URL, protocols?: string | string[]) {
      super(reachable === false ? `ws://${NOWHERE}` : address, protocols);
      sockets.add(this);
      this.addEventListener('close', () => sockets.delete(this));
    }
  };
  const open = XMLHttpRequest.prototype.open as (...values: unknown[]) => void;
  XMLHttpRequest.prototype.open = function openRequest(
    this: XMLHttpRequest,
    method: string,
    address: string | URL,
    ...rest: unknown[]
  ) {
    // `open` is asynchronous by default, but not when its third value is given as undefined.
    const target = reachable === false ? `http://${NOWHERE}` : address;
    open.call(this, method, target, ...(rest.length > 0 ? rest : [true]));
  };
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
    if (next === false) for (const socket of sockets) socket.close();
    changes.emit(next);
  },
});

onReset(() => reachabilityControls.set(true));
