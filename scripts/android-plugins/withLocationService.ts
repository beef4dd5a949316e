import { AndroidConfig, type ConfigPlugin, withAndroidManifest } from 'expo/config-plugins';

const SERVICE = {
  'android:name': 'expo.modules.location.services.LocationTaskService',
  'android:exported': 'false',
  'android:foregroundServiceType': 'location',
} as const;

/**
 * Android ends an app if its position service isn't declared as one. The entry is in our own
 * manifest, where it can be read and checked before anything is built, and is merged with the
 * library's.
 */
const withLocationService: ConfigPlugin = (config) =>
  withAndroidManifest(config, (project) => {
    const application = AndroidConfig.Manifest.getMainApplicationOrThrow(project.modResults);
    const others = (application.service ?? []).filter(
      ({ $ }) => $['android:name'] !== SERVICE['android:name'],
    );
    application.service = [...others, { $: SERVICE }];
    return project;
  });

export default withLocationService;
