import { secureStore } from '@/device/secure-store';

/**
 * The secure store under the two sets of names that the driver's and the passenger's code use: the
 * same keys, nothing cached, and a failing store rejects.
 */
export const getStoredItem = secureStore.getItem;
export const setStoredItem = secureStore.setItem;
export const deleteStoredItem = secureStore.deleteItem;

export const storage = {
  getItemAsync: getStoredItem,
  setItemAsync: setStoredItem,
  deleteItemAsync: deleteStoredItem,
};
