import { randomUUID } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import path from 'node:path';

import { compressSite } from './compress.mjs';
import { compilerFingerprint, fingerprint } from './inputs.mjs';
import { answers, freePort } from './ports.mjs';
import { ROOT, runNode, startNode } from './processes.mjs';

/** The sites that the service serves from `dist/<name>`, all made from the same sources. */
export const SITES = {
  web: { title: 'browser build', platform: 'web', env: {} },
  desk: {
    title: 'simulated phone',
    platform: 'web',
    // The local service is this phone's push relay.
    env: { KELTO_TARGET: 'desk', EXPO_PUBLIC_PUSH_PROJECT_ID: 'desk' },
  },
};

const EXPO = 'node_modules/expo/bin/cli';

export const expo = (args, { env, ...options } = {}) =>
  runNode([EXPO, ...args], { env: { ...quiet(env), CI: '1', ...env }, ...options });

/** Serves one of the sites from its sources. Resolves to its address once it answers. */
export async function startMetro(name) {
  const port = await freePort();
  const metro = startNode([EXPO, 'start', '--localhost', '--port', `${port}`], {
    env: { ...quiet(SITES[name].env), ...SITES[name].env },
  });
  const address = `http://127.0.0.1:${port}`;
  const isUp = await Promise.race([answers(address), metro.ended.then(() => false)]);
  if (!isUp) throw new Error(`The bundler for the ${SITES[name].title} doesn’t answer.`);
  // Drop what the bundler has printed so far: it names its own address, which nobody should open.
  metro.stdout.read();
  metro.stdout.pipe(process.stdout);
  metro.stderr.pipe(process.stderr);
  return address;
}

/**
 * Metro caches compiled files without noticing that a setting in them or a compiler has changed. So
 * each combination gets its own cache.
 */
function quiet(env) {
  const cache = path.join(ROOT, '.kelto', 'cache', compilerFingerprint(env));
  mkdirSync(cache, { recursive: true });
  // The commands have already read the settings file themselves.
  return { EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1', EXPO_NO_DOTENV: '1', TMPDIR: cache };
}

const stamp = (name) => path.join(ROOT, '.kelto', 'built', name);

/** Whether `dist/<name>` was made from exactly the present sources. */
export function isFresh(name) {
  try {
    return (
      existsSync(path.join(ROOT, 'dist', name)) &&
      readFileSync(stamp(name), 'utf8') === fingerprint(name)
    );
  } catch {
    return false;
  }
}

const exportApp = (platform) => (folder) => ['export', '-p', platform, '--output-dir', folder];

/**
 * Builds into a new folder and moves it into place once it is complete, so that an interrupted or
 * failed build leaves the last one as it was. Resolves to { code, output }.
 */
export async function build(name, { platform, command = exportApp(platform), env } = SITES[name]) {
  const inputs = fingerprint(name);
  const fresh = path.join('.kelto', 'building', randomUUID());
  try {
    const built = await expo(command(fresh), { env });
    if (built.code === 0) {
      if (existsSync(path.join(ROOT, fresh, 'index.html'))) {
        await compressSite(path.join(ROOT, fresh));
      }
      replace(path.join(ROOT, 'dist', name), path.join(ROOT, fresh));
      mkdirSync(path.dirname(stamp(name)), { recursive: true });
      writeFileSync(stamp(name), inputs);
    }
    return built;
  } finally {
    rmSync(path.join(ROOT, fresh), { recursive: true, force: true });
  }
}

/**
 * The Android app's script with its pictures, as the Gradle build makes them, but not translated
 * into bytecode. `scripts/phone/` runs it.
 */
export const buildPhoneScript = () =>
  build('phone', {
    command(folder) {
      mkdirSync(path.join(ROOT, folder), { recursive: true });
      const { main } = JSON.parse(readFileSync(path.join(ROOT, 'package.json'), 'utf8'));
      const options = {
        platform: 'android',
        dev: false,
        minify: false,
        'entry-file': main,
        'bundle-output': `${folder}/index.js`,
        'assets-dest': `${folder}/res`,
      };
      const flags = Object.entries(options).flatMap(([name, value]) => [`--${name}`, `${value}`]);
      return ['export:embed', ...flags];
    },
    env: {
      EXPO_PUBLIC_API_URL: 'http://kelto.example/api/v1',
      EXPO_PUBLIC_PUSH_PROJECT_ID: 'this-phone',
    },
  });

function replace(folder, fresh) {
  const old = `${fresh}.old`;
  mkdirSync(folder, { recursive: true });
  renameSync(folder, old);
  renameSync(fresh, folder);
  rmSync(old, { recursive: true, force: true });
}
