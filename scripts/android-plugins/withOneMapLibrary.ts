import { type ConfigPlugin, withAppBuildGradle, withGradleProperties } from 'expo/config-plugins';

import { insertAt } from './insertAt.js';

const MARK = '// One map library';

/**
 * The navigation SDK contains the classes of Google's map library, and the map views bring the same
 * ones again. Android refuses to build an app that has a class twice, so this excludes the separate
 * library. The SDK also needs newer Java classes than old phones have, and more memory to build.
 */
export function keepOneMapLibrary(buildGradle: string): string {
  if (buildGradle.includes(MARK)) return buildGradle;
  return insertAt(
    insertAt(
      buildGradle,
      /^android \{$/m,
      (anchor) => `${anchor}
    compileOptions {
        coreLibraryDesugaringEnabled true
    }`,
    ),
    /^dependencies \{$/m,
    (anchor) => `${MARK}: the navigation SDK brings these classes itself.
configurations.configureEach {
    exclude group: 'com.google.android.gms', module: 'play-services-maps'
}

${anchor}
    coreLibraryDesugaring 'com.android.tools:desugar_jdk_libs_nio:2.0.4'`,
  );
}

const PROPERTIES = {
  'android.enableJetifier': 'true',
  'org.gradle.jvmargs': '-Xmx4096m -XX:MaxMetaspaceSize=1024m',
};

const withOneMapLibrary: ConfigPlugin = (config) => {
  const withProperties = withGradleProperties(config, (project) => {
    project.modResults = [
      ...project.modResults.filter((item) => item.type !== 'property' || !(item.key in PROPERTIES)),
      ...Object.entries(PROPERTIES).map(([key, value]) => ({
        type: 'property' as const,
        key,
        value,
      })),
    ];
    return project;
  });
  return withAppBuildGradle(withProperties, (project) => {
    project.modResults.contents = keepOneMapLibrary(project.modResults.contents);
    return project;
  });
};

export default withOneMapLibrary;
