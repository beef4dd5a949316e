import { type ConfigPlugin, withAndroidManifest } from 'expo/config-plugins';

/**
 * Refuses to build the app without a key, since the navigation SDK would end it at the first map.
 */
const withMapsKey: ConfigPlugin = (config) =>
  withAndroidManifest(config, (project) => {
    if (project.android?.config?.googleMaps?.apiKey) return project;
    throw new Error('KELTO_ANDROID_MAPS_KEY is missing: the app would end at its first map.');
  });

export default withMapsKey;
