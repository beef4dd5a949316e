import type { ExpoConfig } from 'expo/config';

const config: ExpoConfig = {
  name: 'Kelto',
  slug: 'kelto',
  version: '1.0.0',
  scheme: 'kelto',
  orientation: 'portrait',
  userInterfaceStyle: 'automatic',
  android: {
    package: 've.kelto.app',
    versionCode: 1,
  },
  web: {
    bundler: 'metro',
    output: 'single',
  },
  plugins: [
    ['expo-router', { root: 'screens', asyncRoutes: { web: true, default: false } }],
    'expo-font',
  ],
  experiments: { typedRoutes: true },
};

export default config;
