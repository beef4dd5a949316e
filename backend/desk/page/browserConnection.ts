import { publish } from './browserControls';

/** Nothing listens at this address, so requests to it fail as they do without a network. */
const NOWHERE = '127.0.0.1:9';

let isCut = false;
let cut = new AbortController();
const sockets = new Set<WebSocket>();

// A machine without internet calls itself offline although the service runs on it.
Object.defineProperty(navigator, 'onLine', { get: () => !isCut });

const connectedFetch = globalThis.fetch;
globalThis.fetch = async (target, options) => {
  if (isCut) throw lost();
  const connection = cut.signal;
  const own = options?.signal ?? (target instanceof Request ? target.signal : undefined);
  const signal = own ? AbortSignal.any([own, connection]) : connection;
  return connectedFetch(target, { ...options, signal }).catch((failure: unknown) => {
    throw connection.aborted ? lost() : failure;
  });
};

const lost = () => new TypeError('Failed to fetch');

globalThis.WebSocket = class extends WebSocket {
  constructor(address: string | URL, protocols?: string | string[]) {
    super(isCut ? `ws://${NOWHERE}` : address, protocols);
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
  open.call(this, method, isCut ? `http://${NOWHERE}` : address, ...(rest.length ? rest : [true]));
};

publish('reachability', {
  set(isReachable: boolean) {
    if (isReachable !== isCut) return;
    isCut = !isReachable;
    if (isCut) {
      cut.abort();
      sockets.forEach((socket) => socket.close());
    } else {
      cut = new AbortController();
    }
    dispatchEvent(new Event(isCut ? 'offline' : 'online'));
  },
});
