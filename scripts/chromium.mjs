import { accessSync, constants, existsSync } from 'node:fs';
import path from 'node:path';

import { run } from './processes.mjs';
import { during } from './progress.mjs';

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];

/** On a Mac, applications aren't on the PATH. */
const MAC_PROGRAMS = ['Google Chrome', 'Chromium'].map(
  (name) => `/Applications/${name}.app/Contents/MacOS/${name}`,
);

/** The full path of this machine's Chromium, or undefined. */
function findChromium() {
  const { CHROMIUM_PATH, PATH = '' } = process.env;
  if (CHROMIUM_PATH) return isProgram(CHROMIUM_PATH) ? CHROMIUM_PATH : undefined;
  const folders = PATH.split(path.delimiter);
  const onPath = NAMES.flatMap((name) => folders.map((folder) => path.join(folder, name)));
  return [...onPath, ...MAC_PROGRAMS].find(isProgram);
}

/** Returns the path of Chromium. If it is missing, installs it where this machine allows that. */
export async function needChromium() {
  const isInstallable =
    !process.env.CHROMIUM_PATH && existsSync('/etc/debian_version') && process.getuid?.() === 0;
  if (!findChromium() && isInstallable) await during('Installing Chromium', installChromium);
  const found = findChromium();
  if (found) return found;
  throw new Error('Chromium wasn’t found. Install it or Chrome, or set CHROMIUM_PATH to its path.');
}

async function installChromium() {
  const install = ['install', '-y', '--no-install-recommends', 'chromium', 'fonts-liberation'];
  for (const args of [['update'], install]) {
    const env = { DEBIAN_FRONTEND: 'noninteractive' };
    const { code, output } = await run('apt-get', args, { env });
    if (code !== 0) throw new Error(`${output}\nChromium could not be installed.`);
  }
}

function isProgram(file) {
  try {
    accessSync(file, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}
