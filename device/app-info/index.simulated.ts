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
  /** As after an update from the store: { buildNumber: 12 }. */
  set: (change: Partial<AppInfo>) => installed.write({ ...installed.read(), ...change }),
});
