import type { SecureStore } from './types';

// A browser offers an app no better keeping place than the storage of its own origin.
const PREFIX = 'secure:';

export const secureStore: SecureStore = {
  getItem: async (key) => localStorage.getItem(PREFIX + key),
  setItem: async (key, value) => localStorage.setItem(PREFIX + key, value),
  deleteItem: async (key) => localStorage.removeItem(PREFIX + key),
};
