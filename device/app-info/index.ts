import * as Application from 'expo-application';
import Constants from 'expo-constants';
import * as Device from 'expo-device';

import type { AppInfo } from './types';

/** What the app was built as: it stands in when the system doesn't tell what is installed. */
const build = Constants.expoConfig;

const buildNumbers = [Application.nativeBuildVersion, build?.android?.versionCode].map(Number);

export const appInfo: AppInfo = {
  buildNumber: buildNumbers.find((number) => Number.isSafeInteger(number) && number > 0) ?? null,
  version: Application.nativeApplicationVersion ?? build?.version ?? '',
  isPhysicalDevice: Device.isDevice,
};
