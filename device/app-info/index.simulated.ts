import { controls, kept } from '@/device/simulated/phone';

import type { AppInfo } from './types';

const installed = kept<AppInfo>('app', {
  buildNumber: 1,
  version: '1.0.0',
  isPhysicalDevice: true,
});

export const appInfo: AppInfo = {
  get buildNumber() {
    return installed.read().buildNumber;
  },
  get version() {
    return installed.read().version;
  },
  get isPhysicalDevice() {
    return installed.read().isPhysicalDevice;
  },
};

export const appInfoControls = controls('appInfo', {
  /**
   * Changes the installed app, for example to { buildNumber: 12 } after an update from the store.
   */
  set: (change: Partial<AppInfo>) => installed.write({ ...installed.read(), ...change }),
});
