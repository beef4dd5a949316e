import { type ConfigPlugin, withDangerousMod } from 'expo/config-plugins';
import { copyFile, mkdir } from 'node:fs/promises';
import path from 'node:path';

/** Resource names in the app's package, as the app asks for them, and the pictures behind them. */
const PICTURES = {
  kelto_mode_passenger_native: 'assets/kelto/modes/passenger-selector-static.png',
  kelto_mode_driver_native: 'assets/kelto/modes/driver-selector-static.png',
  kelto_wordmark_mode_light_native: 'assets/kelto/kelto-wordmark-mode.png',
  kelto_wordmark_mode_dark_native: 'assets/kelto/kelto-wordmark-mode-dark.png',
};

/**
 * The first screen's pictures lie in the Android package as well: the system draws them at once, while
 * the script's own pictures still have to be found and decoded.
 */
const withPackageImages: ConfigPlugin = (config) =>
  withDangerousMod(config, [
    'android',
    async (project) => {
      const { projectRoot, platformProjectRoot } = project.modRequest;
      const drawables = path.join(platformProjectRoot, 'app/src/main/res/drawable-nodpi');
      await mkdir(drawables, { recursive: true });
      for (const [name, file] of Object.entries(PICTURES)) {
        await copyFile(path.join(projectRoot, file), path.join(drawables, `${name}.png`));
      }
      return project;
    },
  ]);

export default withPackageImages;
