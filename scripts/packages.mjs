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
  if (isInstalled()) return;
  const { code, output } = await during('Installing packages', () =>
    runNode([npm(), 'ci', '--no-audit', '--no-fund']),
  );
  if (code !== 0) throw new Error(`${output}\nThe packages could not be installed.`);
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
