import { inStorage } from '@/device/browserStorage';

import type { SecureStore } from './types';

// A browser offers an app no better keeping place than the storage of its own origin.
const PREFIX = 'secure:';

export const secureStore: SecureStore = {
  getItem: (key) => inStorage((storage) => storage.getItem(PREFIX + key)),
  setItem: (key, value) => inStorage((storage) => storage.setItem(PREFIX + key, value)),
  deleteItem: (key) => inStorage((storage) => storage.removeItem(PREFIX + key)),
};
