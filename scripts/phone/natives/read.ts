import { execFileSync } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';

import { type ExpoDefinition, expoDefinitions } from './expo';
import { filesBelow } from './files';
import { featureFlags, type ModuleSpec, moduleSpecs } from './reactNative';

export interface Natives {
  /** The app's own configuration, as JSON. */
  appConfig: string;
  /** The names of the package's pictures and fonts, without their file extensions. */
  resources: Set<string>;
  flags: Record<string, boolean | number>;
  reactNative: (moduleName: string) => ModuleSpec | null;
  expo: Map<string, ExpoDefinition>;
  views: string[];
  /** Whether the passengers' map accepts a new padding while it is still being created. */
  mapTakesEarlyPadding: boolean;
}

const MAP_VIEW =
  'node_modules/react-native-maps/android/src/main/java/com/rnmaps/maps/MapView.java';
const RESOURCES = ['dist/phone/res', 'android/app/src/main/res'];

/**
 * Reads what the native side of this very checkout can do: the packages that the Gradle build would
 * link, and what their own sources declare. An update of the SDK brings its new methods along, and
 * calling something that isn't in the app fails as on a phone.
 */
export function readNatives(): Natives {
  const libraries = Object.values<Library>(linked(['react-native-config']).dependencies);
  return {
    appConfig: appConfig(),
    resources: new Set(RESOURCES.filter(existsSync).flatMap(namesBelow)),
    flags: featureFlags(),
    reactNative: moduleSpecs(libraries.map(({ root }) => root)),
    expo: expoDefinitions(linked(['resolve']).modules),
    views: libraries.flatMap(({ platforms }) =>
      (platforms.android?.componentDescriptors ?? []).map((name) =>
        name.replace(/ComponentDescriptor$/, ''),
      ),
    ),
    mapTakesEarlyPadding: /void applyBaseMapPadding\([^)]*\) {\s*if \(map == null/.test(
      readFileSync(MAP_VIEW, 'utf8'),
    ),
  };
}

interface Library {
  root: string;
  platforms: { android?: { componentDescriptors?: string[] } | null };
}

const node = (args: string[]) =>
  execFileSync(process.execPath, args, {
    encoding: 'utf8',
    env: { ...process.env, NODE_ENV: 'production' },
    maxBuffer: 1 << 26,
    stdio: ['ignore', 'pipe', 'ignore'],
  });

const AUTOLINKING = 'node_modules/expo-modules-autolinking/bin/expo-modules-autolinking.js';
const linked = (command: string[]) =>
  JSON.parse(node([AUTOLINKING, ...command, '-p', 'android', '--json']));

/** In the form in which the Gradle build puts it into the package. */
function appConfig(): string {
  const folder = mkdtempSync(path.join(tmpdir(), 'app-config-'));
  node(['node_modules/expo-constants/scripts/getAppConfig.js', process.cwd(), folder]);
  const text = readFileSync(path.join(folder, 'app.config'), 'utf8');
  rmSync(folder, { recursive: true });
  return text;
}

const namesBelow = (folder: string) =>
  Array.from(filesBelow(folder, /./), (file) => path.basename(file).replace(/\..*/, ''));
