import { existsSync, readFileSync } from 'node:fs';
import path from 'node:path';

import { ROOT, runNode } from './processes.mjs';
import { during } from './progress.mjs';

const read = (file) => JSON.parse(readFileSync(path.join(ROOT, file), 'utf8')).packages;

/** Whether node_modules has what the lock file asks for, by npm's own list of what it installed. */
function isInstalled() {
  try {
    const installed = read('node_modules/.package-lock.json');
    return Object.entries(read('package-lock.json')).every(
      ([name, { version, optional, peer }]) =>
        name === '' ||
        installed[name]?.version === version ||
        (!installed[name] && (optional || peer)),
    );
  } catch {
    return false;
  }
}

export async function installPackages() {
  if (!isInstalled()) {
    const { code, output } = await during('Installing packages', () =>
      // With NODE_ENV=production, npm would leave out what the build and the tests need.
      runNode([npm(), 'ci', '--include=dev', '--no-audit', '--no-fund']),
    );
    if (code !== 0) throw new Error(`${output}\nThe packages could not be installed.`);
  }
  await applyPatches();
}

/**
 * Applies the changes in `patches/` that are still missing. npm does that when it installs the
 * packages, but not if its settings don't allow scripts.
 */
async function applyPatches() {
  const { code, output } = await runNode([
    'node_modules/patch-package/index.js',
    '--error-on-fail',
  ]);
  if (code === 0) return;
  console.warn(
    `${output}\nSome changes in patches/ are missing in the packages. To install them again, delete node_modules.`,
  );
}

/**
 * Returns the path of npm. npm passes it to the commands that it runs. Otherwise, npm is next to
 * Node.js.
 */
function npm() {
  const beside = path.join(
    path.dirname(process.execPath),
    process.platform === 'win32' ? '' : '../lib',
    'node_modules/npm/bin/npm-cli.js',
  );
  const found = [process.env.npm_execpath, beside].find((file) => file && existsSync(file));
  if (!found) throw new Error('Run this through npm: "npm start" or "npm test".');
  return found;
}
