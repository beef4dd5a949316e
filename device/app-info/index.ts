import * as Application from 'expo-application';
import * as Device from 'expo-device';

import type { AppInfo } from './types';

const buildNumber = Number(Application.nativeBuildVersion ?? Number.NaN);

export const appInfo: AppInfo = {
  buildNumber: Number.isFinite(buildNumber) ? buildNumber : null,
  version: Application.nativeApplicationVersion ?? '',
  isPhysicalDevice: Device.isDevice,
};
