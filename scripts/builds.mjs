import { randomUUID } from 'node:crypto';
import { mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import path from 'node:path';

import { fingerprint } from './inputs.mjs';
import { ROOT, runNode } from './processes.mjs';

/** What the service serves: `dist/<name>`, made of the same sources. */
export const SITES = {
  web: { title: 'browser build', platform: 'web', env: {} },
  desk: { title: 'phone on the desk', platform: 'web', env: { KELTO_TARGET: 'desk' } },
};

const EXPO = 'node_modules/expo/bin/cli';
const QUIET = { EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1', CI: '1' };

export const expo = (args, { env = {}, ...options } = {}) =>
  runNode([EXPO, ...args], { env: { ...QUIET, ...env }, ...options });

const stamp = (name) => path.join(ROOT, '.kelto', 'built', name);

/** Whether `dist/<name>` was made of exactly what the project holds now. */
export function isFresh(name) {
  try {
    readFileSync(path.join(ROOT, 'dist', name, 'metadata.json'));
    return readFileSync(stamp(name), 'utf8') === fingerprint(name);
  } catch {
    return false;
  }
}

/**
 * Builds into a folder of its own and puts it in place when it is whole: an interrupted or failed
 * build leaves the last one as it was. Resolves to { code, output }.
 */
export async function build(name, { platform, env } = SITES[name]) {
  const inputs = fingerprint(name);
  const fresh = path.join('.kelto', 'building', randomUUID());
  try {
    const built = await expo(['export', '-p', platform, '--output-dir', fresh], { env });
    if (built.code === 0) {
      replace(path.join(ROOT, 'dist', name), path.join(ROOT, fresh));
      mkdirSync(path.dirname(stamp(name)), { recursive: true });
      writeFileSync(stamp(name), inputs);
    }
    return built;
  } finally {
    rmSync(path.join(ROOT, fresh), { recursive: true, force: true });
  }
}

function replace(folder, fresh) {
  const old = `${fresh}.old`;
  mkdirSync(folder, { recursive: true });
  renameSync(folder, old);
  renameSync(fresh, folder);
  rmSync(old, { recursive: true, force: true });
}
