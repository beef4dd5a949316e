import { type ConfigPlugin, withDangerousMod } from 'expo/config-plugins';
import { copyFile, mkdir, readdir } from 'node:fs/promises';
import path from 'node:path';

/** The resource names that the app asks for, and the pictures behind them. */
const PICTURES = {
  kelto_mode_passenger_native: 'assets/kelto/modes/passenger-selector-static.png',
  kelto_mode_driver_native: 'assets/kelto/modes/driver-selector-static.png',
  kelto_wordmark_mode_light_native: 'assets/kelto/kelto-wordmark-mode.png',
  kelto_wordmark_mode_dark_native: 'assets/kelto/kelto-wordmark-mode-dark.png',
};

/** The navigator's map finds its pictures among the app's raw files, by their file name. */
const NAVIGATOR_PICTURE = 'assets/vehicles/kelto-vehicle-lime.png';

const MAP_FOLDER = 'assets/passenger/map';
const MAP_PICTURE = /^kelto-(?:vehicle-native-(.+)|(passenger)-dot)\.png$/;

/**
 * Puts the first screen's pictures into the Android package as well. The system draws them at once,
 * while the script's own pictures still have to be found and decoded. The same goes for the
 * vehicles on the map. Otherwise, each would be rendered as a view of its own and turned into a
 * picture.
 */
const withPackageImages: ConfigPlugin = (config) =>
  withDangerousMod(config, [
    'android',
    async (project) => {
      const { projectRoot, platformProjectRoot } = project.modRequest;
      const resources = path.join(platformProjectRoot, 'app/src/main/res');
      const copy = async (folder: string, name: string, file: string) => {
        await mkdir(path.join(resources, folder), { recursive: true });
        await copyFile(path.join(projectRoot, file), path.join(resources, folder, `${name}.png`));
      };
      for (const [name, file] of Object.entries(PICTURES)) {
        await copy('drawable-nodpi', name, file);
      }
      for (const file of await readdir(path.join(projectRoot, MAP_FOLDER))) {
        const [, vehicle, passenger] = MAP_PICTURE.exec(file) ?? [];
        const key = vehicle ?? passenger;
        if (!key) continue;
        const name = `kelto_pin_${key.replaceAll('-', '_')}`;
        // Drawn at three times their size. The system scales them to the screen's density.
        await copy('drawable-xxhdpi', name, `${MAP_FOLDER}/${file}`);
        // The same picture in the folder for a sharper screen, so that the system draws it smaller.
        if (vehicle) await copy('drawable-1200dpi', `${name}_small`, `${MAP_FOLDER}/${file}`);
      }
      const raw = path.join(platformProjectRoot, 'app/src/main/assets');
      await mkdir(raw, { recursive: true });
      await copyFile(
        path.join(projectRoot, NAVIGATOR_PICTURE),
        path.join(raw, path.basename(NAVIGATOR_PICTURE)),
      );
      return project;
    },
  ]);

export default withPackageImages;
