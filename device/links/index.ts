import * as ExpoLinking from 'expo-linking';

import type { Links } from './types';

export const links: Links = {
  async open(url) {
    await ExpoLinking.openURL(url);
  },
  dial: (phoneNumber) => links.open(`tel:${phoneNumber}`),
  openSettings: () => ExpoLinking.openSettings(),
};
