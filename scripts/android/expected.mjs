/**
 * What the generated Android project must contain. It is made from app.config.ts and the installed
 * packages, so a new package can change it by accident.
 */

/** All permissions that the app asks for. One more is as much a fault as one less. */
export const PERMISSIONS = [
  'ACCESS_BACKGROUND_LOCATION',
  'ACCESS_COARSE_LOCATION',
  'ACCESS_FINE_LOCATION',
  'CAMERA',
  'FOREGROUND_SERVICE',
  'FOREGROUND_SERVICE_LOCATION',
  'INTERNET',
  'POST_NOTIFICATIONS',
  // Phones before Android 13 need this one and WRITE_EXTERNAL_STORAGE for photos. Newer ones ignore
  // them.
  'READ_EXTERNAL_STORAGE',
  'RECEIVE_BOOT_COMPLETED',
  'USE_BIOMETRIC',
  'USE_FINGERPRINT',
  'VIBRATE',
  'WAKE_LOCK',
  'WRITE_EXTERNAL_STORAGE',
];

const MANIFEST = 'app/src/main/AndroidManifest.xml';
const GRADLE = 'app/build.gradle';

/** A file below android/, what is expected there, and what proves it. */
export const PROJECT = [
  [GRADLE, 'the package name of the store', /applicationId 've\.kelto\.app'/],
  [GRADLE, 'a build number', /versionCode [1-9]/],
  [GRADLE, 'a single map library', /exclude group: .*'play-services-maps'/],
  [
    GRADLE,
    'a release signed with its own key',
    /\n {8}release \{[^}]*signingConfig signingConfigs\.release\n/,
  ],
  [GRADLE, 'no release without that key', /throw new GradleException\('KELTO_ANDROID_KEY_FILE/],
  ['gradle.properties', 'Hermes as the engine', /^hermesEnabled=true$/m],
  ['gradle.properties', 'memory for the navigation SDK', /^org\.gradle\.jvmargs=-Xmx4096m /m],
  [
    'app/src/main/res/values/styles.xml',
    'colours that no phone changes',
    /<style name="AppTheme"[^]*?forceDarkAllowed"[^>]*>false<[^]*?<\/style>/,
  ],
  [MANIFEST, 'links that begin with kelto:', /android:scheme="kelto"/],
  [MANIFEST, 'the service’s address to be reached', /android:usesCleartextTraffic="true"/],
  [MANIFEST, 'upright screens only', /android:screenOrientation="portrait"/],
  [MANIFEST, 'no copy of the session in backups', /android:allowBackup="false"/],
  [MANIFEST, 'rules for a new phone', /android:dataExtractionRules="@xml\/data_extraction_rules"/],
  [MANIFEST, 'rules for older backups', /android:fullBackupContent="@xml\/backup_rules"/],
  [
    MANIFEST,
    'a position service that says what it is',
    /<service [^>]*LocationTaskService"[^>]* android:foregroundServiceType="location"/,
  ],
];
