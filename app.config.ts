import type { ExpoConfig } from 'expo/config';

const NAVY = '#071E46';
const LIME = '#B6F000';

const LOCATION_USE =
  'Kelto usa tu ubicación para mostrarte las unidades cercanas y coordinar tu viaje.';
const LOCATION_ALWAYS_USE =
  'Kelto usa tu ubicación durante una jornada o una recogida activa, también con la app minimizada.';

const config: ExpoConfig = {
  name: 'Kelto',
  slug: 'kelto',
  version: '1.0.0',
  scheme: 'kelto',
  orientation: 'portrait',
  userInterfaceStyle: 'automatic',
  icon: './assets/icon.png',
  android: {
    package: 've.kelto.app',
    versionCode: 1,
    // A copy of the session couldn't be read on another phone, since its keys stay on this one.
    allowBackup: false,
    adaptiveIcon: { foregroundImage: './assets/adaptive-icon.png', backgroundColor: NAVY },
    // Without the push provider's file, the app can be built but gets no push token.
    googleServicesFile: process.env.KELTO_GOOGLE_SERVICES_FILE || undefined,
    config: { googleMaps: { apiKey: process.env.KELTO_ANDROID_MAPS_KEY || undefined } },
    permissions: [
      'android.permission.CAMERA',
      'android.permission.POST_NOTIFICATIONS',
      // After the phone has restarted, the system starts position updates and notifications again.
      'android.permission.RECEIVE_BOOT_COMPLETED',
      'android.permission.USE_BIOMETRIC',
      'android.permission.VIBRATE',
      // Keeps the processor awake while a driver's position is sent with the screen off.
      'android.permission.WAKE_LOCK',
    ],
    // The template and some libraries ask for these, but the app doesn't need them.
    blockedPermissions: [
      'android.permission.RECORD_AUDIO',
      'android.permission.SYSTEM_ALERT_WINDOW',
    ],
  },
  web: {
    bundler: 'metro',
    lang: 'es',
    output: 'single',
    favicon: './assets/icon.png',
  },
  plugins: [
    [
      'expo-router',
      { root: 'screens', sitemap: false, asyncRoutes: { web: true, default: false } },
    ],
    'expo-font',
    [
      'expo-splash-screen',
      { image: './assets/splash-icon.png', imageWidth: 200, backgroundColor: NAVY },
    ],
    [
      'expo-location',
      {
        locationWhenInUsePermission: LOCATION_USE,
        locationAlwaysAndWhenInUsePermission: LOCATION_ALWAYS_USE,
        isAndroidBackgroundLocationEnabled: true,
        isAndroidForegroundServiceEnabled: true,
      },
    ],
    [
      'expo-image-picker',
      {
        cameraPermission: 'Kelto usa la cámara para tomar tu foto de perfil.',
        photosPermission: 'Kelto usa la foto que elijas como foto de perfil.',
        microphonePermission: false,
      },
    ],
    ['expo-notifications', { icon: './assets/notification-icon.png', color: LIME }],
    [
      'expo-local-authentication',
      { faceIDPermission: 'Kelto usa tu rostro para abrir tu cuenta.' },
    ],
    './scripts/android-plugins/withLocationService',
    './scripts/android-plugins/withMapsKey',
    './scripts/android-plugins/withNothingBackedUp',
    './scripts/android-plugins/withOneMapLibrary',
    './scripts/android-plugins/withOwnColors',
    './scripts/android-plugins/withPackageImages',
    './scripts/android-plugins/withReleaseKey',
    './scripts/android-plugins/withServiceAddress',
  ],
  experiments: { typedRoutes: true },
};

export default config;
