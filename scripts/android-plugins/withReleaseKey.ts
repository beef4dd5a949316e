import { type ConfigPlugin, withAppBuildGradle } from 'expo/config-plugins';

import { insertAt } from './insertAt.js';

const MARK = '// The release key';

/**
 * The template signs releases with a key that everybody has. With it, anybody could build an
 * "update" that Android installs over the app, with its stored session. Our own key is read while
 * the app is built, and is in no file of the project. Without it, no release can be made.
 */
export function keepReleaseKey(buildGradle: string): string {
  if (buildGradle.includes(MARK)) return buildGradle;
  const withKey = insertAt(
    buildGradle,
    /^ {4}signingConfigs \{$/m,
    (anchor) => `${anchor}
        release {
            def keyFile = System.getenv('KELTO_ANDROID_KEY_FILE')
            if (keyFile) {
                storeFile rootDir.toPath().parent.resolve(keyFile).toFile()
                storePassword System.getenv('KELTO_ANDROID_KEY_PASSWORD')
                keyAlias 'kelto'
                keyPassword System.getenv('KELTO_ANDROID_KEY_PASSWORD')
            }
        }`,
  );
  const signed = insertAt(
    withKey,
    /( {8}release \{\n(?:\s*\/\/.*\n)*\s*signingConfig signingConfigs\.)debug$/m,
    (found) => found.replace(/debug$/, 'release'),
  );
  return `${signed.trimEnd()}

${MARK} stands in the settings KELTO_ANDROID_KEY_FILE and KELTO_ANDROID_KEY_PASSWORD.
gradle.taskGraph.whenReady { graph ->
    def isRelease = graph.allTasks.any { it.project == project && it.name ==~ /(package|sign|bundle)Release(Bundle)?/ }
    if (isRelease && !System.getenv('KELTO_ANDROID_KEY_FILE')) {
        throw new GradleException('KELTO_ANDROID_KEY_FILE is missing: no release is signed with a key that everybody has.')
    }
}
`;
}

const withReleaseKey: ConfigPlugin = (config) =>
  withAppBuildGradle(config, (project) => {
    project.modResults.contents = keepReleaseKey(project.modResults.contents);
    return project;
  });

export default withReleaseKey;
