export interface AppInfo {
  /** Build number of the installed app; null where there is none (browser). */
  buildNumber: number | null;
  version: string;
  /** False on an emulator, which no push reaches. */
  isPhysicalDevice: boolean;
}
