import * as Application from 'expo-application';
import Constants from 'expo-constants';
import * as Device from 'expo-device';

import type { AppInfo } from './types';

/** The configuration of this build, for what the system doesn't report about the installed app. */
const build = Constants.expoConfig;

const buildNumbers = [Application.nativeBuildVersion, build?.android?.versionCode].map(Number);

export const appInfo: AppInfo = {
  buildNumber: buildNumbers.find((number) => Number.isSafeInteger(number) && number > 0) ?? null,
  version: Application.nativeApplicationVersion ?? build?.version ?? '',
  isPhysicalDevice: Device.isDevice,
};
