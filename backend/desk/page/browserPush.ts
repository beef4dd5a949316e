import { io } from 'socket.io-client';

import type { WEB_PUSH_OWNER_KEY } from '@/core/storage/keys';

import type { DESK_BROWSERS } from '../../push/browsers';
import { publish } from './browserControls';

// These names belong to the app and the service, whose files can't be part of this page. The
// compiler checks that they are the same.
const OWNER: typeof WEB_PUSH_OWNER_KEY = 'kelto-web-push-owner-v1';
const ADDRESS: typeof DESK_BROWSERS = 'https://desk.localhost/';

/** The storage key of the subscription, which survives a reload like that of a real browser. */
const KEY = 'desk.push';

interface Message {
  title: string;
  body: string;
  data: Record<string, string>;
}

interface Payload {
  userId: string;
  targetMode: string;
  type: string;
  title: string;
  body: string;
}

interface Kept {
  endpoint: string;
  serverKey: number[];
}

const read = () => JSON.parse(localStorage.getItem(KEY) ?? 'null') as Kept | null;

function subscription({ endpoint, serverKey }: Kept) {
  // These keys only have the length of real ones, since pushes to this machine's browsers aren't
  // encrypted.
  const keys = { p256dh: 'B'.padEnd(87, 'A'), auth: 'A'.repeat(22) };
  return {
    endpoint,
    options: { applicationServerKey: new Uint8Array(serverKey).buffer, userVisibleOnly: true },
    toJSON: () => ({ endpoint, expirationTime: null, keys }),
    async unsubscribe() {
      localStorage.removeItem(KEY);
      return true;
    },
  };
}

const pushManager = {
  async getSubscription() {
    const kept = read();
    return kept && subscription(kept);
  },
  async subscribe({ applicationServerKey }: { applicationServerKey: Uint8Array }) {
    if ((await Notification.requestPermission()) !== 'granted') {
      throw new DOMException('Registration failed - permission denied', 'NotAllowedError');
    }
    const endpoint = `${ADDRESS}${crypto.randomUUID()}`;
    const kept = { endpoint, serverKey: [...applicationServerKey] };
    localStorage.setItem(KEY, JSON.stringify(kept));
    listen();
    return subscription(kept);
  },
};
Object.defineProperty(ServiceWorkerRegistration.prototype, 'pushManager', {
  get: () => pushManager,
});

const shown = new Map<string, Payload>();

/** Hands the page's worker an event as if it came from the browser (see `browserPage.ts`). */
async function happens(type: 'push' | 'notificationclick', payload: Payload) {
  const { active } = await navigator.serviceWorker.ready;
  // A worker's postMessage takes no target.
  // oxlint-disable-next-line unicorn/require-post-message-target-origin
  active?.postMessage({ deskEvent: type, payload });
}

function deliver(payload: Payload): string {
  const id = crypto.randomUUID();
  shown.set(id, payload);
  void happens('push', payload);
  return id;
}

/** Receives the pushes that the service sends to this browser. */
function listen() {
  const kept = read();
  if (!kept) return;
  const connection = io('/phones', { auth: { token: kept.endpoint }, transports: ['websocket'] });
  connection.on('notification', (payload: Payload) => {
    if (read()?.endpoint === kept.endpoint) deliver(payload);
    else connection.close();
  });
}
listen();

publish('notifications', {
  receive: ({ title, body, data }: Message) =>
    deliver({
      userId: localStorage.getItem(OWNER) ?? '',
      targetMode: data.targetMode === 'DRIVER' ? 'driver' : 'passenger',
      type: data.type ?? '',
      title,
      body,
    }),
  shown: () => [...shown].map(([id, { title, body }]) => ({ id, title, body })).reverse(),
  tap(id: string) {
    const payload = shown.get(id);
    shown.delete(id);
    if (payload) void happens('notificationclick', payload);
  },
  clear: () => shown.clear(),
  permission: () => Notification.permission,
});
