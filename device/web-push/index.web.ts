import type { BrowserSubscription, PushWorker, WebPush } from './types';

const SCOPE = '/';

const isSupported = () =>
  globalThis.isSecureContext === true &&
  'serviceWorker' in navigator &&
  'PushManager' in globalThis &&
  'Notification' in globalThis;

export const webPush: WebPush = {
  isSupported,
  permission: () =>
    Notification.permission === 'default' ? 'undetermined' : Notification.permission,

  async installWorker() {
    if (isSupported()) await navigator.serviceWorker.register('/sw.js', { scope: SCOPE });
  },
  async worker() {
    const registration = await navigator.serviceWorker.getRegistration(SCOPE);
    return registration ? pushWorker(registration) : null;
  },
  readyWorker: async () => pushWorker(await navigator.serviceWorker.ready),

  onWorkerMessage(listener) {
    const workers = navigator.serviceWorker;
    const receive = ({ source, data }: MessageEvent) => {
      if (source && source === workers.controller) listener(data);
    };
    workers.addEventListener('message', receive);
    return () => workers.removeEventListener('message', receive);
  },

  storage: {
    getItem: (key) => localStorage.getItem(key),
    setItem: (key, value) => localStorage.setItem(key, value),
    removeItem: (key) => localStorage.removeItem(key),
  },
};

const pushWorker = ({ active, pushManager }: ServiceWorkerRegistration): PushWorker => ({
  isActive: active !== null,
  async subscription() {
    const current = await pushManager.getSubscription();
    return current && browserSubscription(current);
  },
  async subscribe(serverKey) {
    return browserSubscription(
      await pushManager.subscribe({
        userVisibleOnly: true,
        applicationServerKey: serverKey as Uint8Array<ArrayBuffer>,
      }),
    );
  },
});

function browserSubscription(subscription: PushSubscription): BrowserSubscription {
  const key = subscription.options?.applicationServerKey;
  return {
    endpoint: subscription.endpoint,
    serverKey: key ? new Uint8Array(key) : null,
    record: () => ({ ...subscription.toJSON() }),
    async unsubscribe() {
      await subscription.unsubscribe();
    },
  };
}
