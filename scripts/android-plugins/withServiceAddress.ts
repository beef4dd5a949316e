import { AndroidConfig, type ConfigPlugin, withAndroidManifest } from 'expo/config-plugins';

/** A released app reaches "https:" addresses only, unless it says otherwise: for a service at "http:". */
const withServiceAddress: ConfigPlugin = (config) =>
  withAndroidManifest(config, (project) => {
    const { $ } = AndroidConfig.Manifest.getMainApplicationOrThrow(project.modResults);
    const isPlain = /^http:/i.test(process.env.EXPO_PUBLIC_API_URL ?? '');
    $['android:usesCleartextTraffic'] = isPlain ? 'true' : 'false';
    return project;
  });

export default withServiceAddress;
