import { AndroidConfig, type ConfigPlugin, withAndroidManifest } from 'expo/config-plugins';

/** A released app only reaches "https:" addresses by default. This allows a service at "http:". */
const withServiceAddress: ConfigPlugin = (config) =>
  withAndroidManifest(config, (project) => {
    const { $ } = AndroidConfig.Manifest.getMainApplicationOrThrow(project.modResults);
    const isPlain = /^http:/i.test(process.env.EXPO_PUBLIC_API_URL ?? '');
    $['android:usesCleartextTraffic'] = isPlain ? 'true' : 'false';
    return project;
  });

export default withServiceAddress;
