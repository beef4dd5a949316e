import { createHash } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import path from 'node:path';

import { ROOT } from './processes.mjs';

// The folders that are part of no bundle. Anything else in the project may change one.
const OUTSIDE = new Set([
  'node_modules',
  'dist',
  'android',
  'ios',
  'backend',
  'e2e',
  'scripts',
  'testing',
]);
const NOT_BUNDLED = /(^\.)|(\.md$)|(\.test\.tsx?$)|(^oxlint\.config)|(^jest\.config)|(\.log$)/;

/** A fingerprint of everything that an app is built from. */
export const fingerprint = (target) =>
  `${target} ${fingerprintOf([...filesBelow(''), 'scripts/builds.mjs', 'scripts/compress.mjs'])}`;

/** A fingerprint of everything that decides how a single file is compiled in this build. */
export const compilerFingerprint = (env) =>
  fingerprintOf(['babel.config.js', 'package-lock.json'], env).slice(0, 12);

function fingerprintOf(files, env) {
  const hash = createHash('sha256');
  for (const [name, value] of Object.entries({ ...process.env, ...env }).toSorted()) {
    if (name.startsWith('EXPO_PUBLIC_')) hash.update(`${name}=${value}\n`);
  }
  for (const file of files) {
    hash
      .update(`${file}\n`)
      .update(readFileSync(path.join(ROOT, file)))
      .update('\n');
  }
  return hash.digest('hex');
}

function* filesBelow(folder) {
  const entries = readdirSync(path.join(ROOT, folder), { withFileTypes: true });
  for (const entry of entries.toSorted((a, b) => (a.name < b.name ? -1 : 1))) {
    if (NOT_BUNDLED.test(entry.name) || (folder === '' && OUTSIDE.has(entry.name))) continue;
    const name = path.join(folder, entry.name);
    if (entry.isDirectory()) yield* filesBelow(name);
    else if (entry.isFile()) yield name;
  }
}
