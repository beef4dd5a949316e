import { inStorage } from '@/device/browserStorage';

import type { SecureStore } from './types';

// Browsers have no safer place for an app's data than the storage of its own origin.
const PREFIX = 'secure:';

export const secureStore: SecureStore = {
  getItem: (key) => inStorage((storage) => storage.getItem(PREFIX + key)),
  setItem: (key, value) => inStorage((storage) => storage.setItem(PREFIX + key, value)),
  deleteItem: (key) => inStorage((storage) => storage.removeItem(PREFIX + key)),
};
