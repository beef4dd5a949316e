import Constants from 'expo-constants';

import type { AppInfo } from './types';

export const appInfo: AppInfo = {
  buildNumber: null,
  version: Constants.expoConfig?.version ?? '',
  isPhysicalDevice: false,
};
