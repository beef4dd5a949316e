import { type ConfigPlugin, withDangerousMod } from 'expo/config-plugins';
import { copyFile, mkdir, readdir } from 'node:fs/promises';
import path from 'node:path';

/** Resource names in the app's package, as the app asks for them, and the pictures behind them. */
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
 * The first screen's pictures lie in the Android package as well: the system draws them at once, while
 * the script's own pictures still have to be found and decoded. So do the map's vehicles, which would
 * otherwise each be drawn as a view of their own and photographed.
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
        // Drawn at three times their size: the system brings them to the size of the screen's points.
        await copy('drawable-xxhdpi', name, `${MAP_FOLDER}/${file}`);
        // The same picture in the folder of a finer screen: the system draws it smaller.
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
