/*
 * Hands each operation as a callback to inStorage, which supplies the storage it runs on.
 */
import { inStorage } from '@/device/browserStorage';

import type { PlainStore } from './types';

export const plainStore: PlainStore = {
  getItem: (key) => inStorage((storage) => storage.getItem(key)),
  setItem: (key, value) => inStorage((storage) => storage.setItem(key, value)),
  deleteItem: (key) => inStorage((storage) => storage.removeItem(key)),
};
