import { controls } from '@/device/simulated/phone';
import { simulatedStore } from '@/device/simulated/store';

import { withoutLimits } from './parts';
import type { SecureStore } from './types';

const keystore = simulatedStore('secureStore', (key, value = '') => {
  if (!/^[\w.-]+$/.test(key)) throw new Error(`Invalid key for the secure store: "${key}"`);
  if (new TextEncoder().encode(value).length > 2048) throw new Error('Value too long to store');
});

export const secureStore: SecureStore = withoutLimits(keystore.store);
export const secureStoreControls = controls('secureStore', {
  ...keystore.controls,
  /** A whole value, as the app reads it; `contents` shows long values in parts. */
  read: secureStore.getItem,
});
