import {
  AndroidConfig,
  type ConfigPlugin,
  withAndroidManifest,
  withDangerousMod,
} from 'expo/config-plugins';
import { mkdir, writeFile } from 'node:fs/promises';
import path from 'node:path';

// Every place where an app can store something, by Android's names. Those in the second row exist
// before the phone is first unlocked.
const PLACES = ['root', 'file', 'database', 'sharedpref', 'external'].concat(
  ['root', 'file', 'database', 'sharedpref'].map((place) => `device_${place}`),
);

const nothing = (indent: string) =>
  PLACES.map((place) => `${indent}<exclude domain="${place}" path="."/>\n`).join('');

const FILES = {
  // Android 12 and newer. There, `allowBackup: false` doesn't keep a new phone from copying the
  // data.
  data_extraction_rules: `<data-extraction-rules>
  <cloud-backup>
${nothing('    ')}  </cloud-backup>
  <device-transfer>
${nothing('    ')}  </device-transfer>
</data-extraction-rules>
`,
  // Android 11 and older.
  backup_rules: `<full-backup-content>
${nothing('  ')}</full-backup-content>
`,
};

/** Keeps everything that the app has stored out of backups, and off the next phone. */
const withNothingBackedUp: ConfigPlugin = (config) => {
  const withRules = withAndroidManifest(config, (project) => {
    const { $ } = AndroidConfig.Manifest.getMainApplicationOrThrow(project.modResults);
    Object.assign($, {
      'android:dataExtractionRules': '@xml/data_extraction_rules',
      'android:fullBackupContent': '@xml/backup_rules',
    });
    return project;
  });
  return withDangerousMod(withRules, [
    'android',
    async (project) => {
      const folder = path.join(project.modRequest.platformProjectRoot, 'app/src/main/res/xml');
      await mkdir(folder, { recursive: true });
      for (const [name, rules] of Object.entries(FILES)) {
        await writeFile(
          path.join(folder, `${name}.xml`),
          `<?xml version="1.0" encoding="utf-8"?>\n${rules}`,
        );
      }
      return project;
    },
  ]);
};

export default withNothingBackedUp;
