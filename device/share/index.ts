/*
 * Opens React Native's share sheet; dismissing it still resolves to true.
 */
import { Share } from 'react-native';

import type { ShareSheet } from './types';

export const shareSheet: ShareSheet = {
  async open(content) {
    await Share.share(content, { dialogTitle: content.title });
    return true;
  },
};
