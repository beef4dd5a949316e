import { createListeners } from '@/device/listeners';
import { controls, kept, onReset } from '@/device/simulated/phone';

import type { BrowserSubscription, PushWorker, WebPush } from './types';

interface Browser {
  isSupported: boolean;
  permission: ReturnType<WebPush['permission']>;
  /** What the user answers when the browser asks for the permission. */
  answer: 'granted' | 'denied';
  /** "missing": none is installed. "waiting": installed, but not active yet. */
  worker: 'missing' | 'waiting' | 'active';
}

// By default, this device is a phone, which has no web push.
const PHONE: Browser = {
  isSupported: false,
  permission: 'undetermined',
  answer: 'granted',
  worker: 'missing',
};

// Keys of the length that real browsers send.
const KEYS = { p256dh: 'B'.padEnd(87, 'A'), auth: 'A'.repeat(22) };

const pageStorage = kept<Record<string, string>>('webPush', {});
const messages = createListeners<unknown>();
const activations = createListeners<void>();
let browser = PHONE;
let current: BrowserSubscription | null = null;
let made = 0;
onReset(() => {
  browser = PHONE;
  current = null;
});

function subscriptionWith(serverKey: Uint8Array): BrowserSubscription {
  made += 1;
  const endpoint = `https://push.example/${made}`;
  const subscription: BrowserSubscription = {
    endpoint,
    serverKey,
    record: () => ({ endpoint, expirationTime: null, keys: KEYS }),
    async unsubscribe() {
      if (current === subscription) current = null;
    },
  };
  return subscription;
}

const pushWorker = (): PushWorker => ({
  isActive: browser.worker === 'active',
  subscription: async () => current,
  async subscribe(serverKey) {
    if (browser.permission === 'undetermined') {
      browser = { ...browser, permission: browser.answer };
    }
    if (browser.permission === 'denied') throw new Error('Registration failed - permission denied');
    current ??= subscriptionWith(serverKey);
    return current;
  },
});

export const webPush: WebPush = {
  isSupported: () => browser.isSupported,
  permission: () => browser.permission,
  async installWorker() {
    if (browser.isSupported) webPushControls.set({ worker: 'active' });
  },
  worker: async () => (browser.worker === 'missing' ? null : pushWorker()),
  readyWorker: () =>
    new Promise((resolve) => {
      if (browser.worker === 'active') resolve(pushWorker());
      else activations.subscribe(() => resolve(pushWorker()));
    }),
  onWorkerMessage: messages.subscribe,
  storage: {
    getItem: (key) => pageStorage.read()[key] ?? null,
    setItem: (key, value) => pageStorage.write({ ...pageStorage.read(), [key]: value }),
    removeItem(key) {
      const { [key]: _removed, ...rest } = pageStorage.read();
      pageStorage.write(rest);
    },
  },
};

export const webPushControls = controls('webPush', {
  /** Turns the device into a browser, or changes that browser. */
  set(next: Partial<Browser>) {
    browser = { ...browser, isSupported: true, ...next };
    if (browser.worker === 'active') activations.emit();
  },
  /** Gives the browser this subscription, or none, as if the page had been reloaded with it. */
  holdSubscription(serverKey: Uint8Array | null) {
    current = serverKey && subscriptionWith(serverKey);
  },
  subscription: () => current,
  /** The page's worker posts a message. */
  post: messages.emit,
});
