/*
 * Stores values with Expo's SecureStore, wrapped in withoutLimits so that long values and unusual
 * keys work too.
 */
import * as ExpoSecureStore from 'expo-secure-store';

import { withoutLimits } from './parts';
import type { SecureStore } from './types';

export const secureStore: SecureStore = withoutLimits({
  getItem: (key) => ExpoSecureStore.getItemAsync(key),
  setItem: (key, value) => ExpoSecureStore.setItemAsync(key, value),
  deleteItem: (key) => ExpoSecureStore.deleteItemAsync(key),
});
