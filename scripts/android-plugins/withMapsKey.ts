import { type ConfigPlugin, withAndroidManifest } from 'expo/config-plugins';

/** Without its key, the navigation SDK ends the app at the first map, so no app is built. */
const withMapsKey: ConfigPlugin = (config) =>
  withAndroidManifest(config, (project) => {
    if (project.android?.config?.googleMaps?.apiKey) return project;
    throw new Error('KELTO_ANDROID_MAPS_KEY is missing: the app would end at its first map.');
  });

export default withMapsKey;
