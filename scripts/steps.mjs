import { existsSync, mkdirSync, readFileSync, rmSync } from 'node:fs';
import path from 'node:path';

import { checkAndroidProject } from './android/check.mjs';
import { build, buildPhoneScript, expo, isFresh } from './builds.mjs';
import { buildEmptyApp } from './measure/emptyApp.mjs';
import { ROOT, runNode } from './processes.mjs';

const bin =
  (file) =>
  (args) =>
  ({ onOutput }) =>
    runNode([`node_modules/${file}`, ...args], { onOutput });
const tsc = bin('typescript/bin/tsc');
const oxlint = bin('oxlint/bin/oxlint');
const oxfmt = bin('oxfmt/bin/oxfmt');

const NOTHING_TO_DO = { code: 0, output: '' };

/**
 * The steps of `npm test`. Each resolves to { code, output }. A step with tests adds how many have
 * `passed` and `failed`, and which were `unsteady`: they only passed on the second try.
 */
export const STEPS = {
  // This writes the list of routes. Without it, addresses would not be checked.
  types: inTurn(() => expo(['customize', 'tsconfig.json']), tsc(['--noEmit'])),
  lint: inTurn(oxlint(['-c', 'oxlint.config.mjs']), oxfmt(['--check'])),
  unit: (options) => jest('unit', [], options),
  web: () => build('web'),
  desk: () => build('desk'),
  bytecode: buildBytecode,
  android: inTurn(makeAndroidProject, checkAndroidProject),
  phone: inTurn(
    // The phone's script needs pictures from the generated Android project.
    () => (existsSync(path.join(ROOT, 'android')) ? NOTHING_TO_DO : makeAndroidProject()),
    () => (isFresh('phone') ? NOTHING_TO_DO : buildPhoneScript()),
    (options) => jest('phone', ['--config', 'scripts/phone/jest.config.js'], options),
  ),
  journeys: async (options) => {
    const stale = ['web', 'desk'].filter((name) => !isFresh(name));
    for (const make of [...stale.map((name) => () => build(name)), buildEmptyApp]) {
      const built = await make();
      if (built.code !== 0) return built;
    }
    return jest('journeys', ['--config', 'e2e/jest.config.js'], options);
  },
};

function makeAndroidProject() {
  const env = {
    EXPO_PUBLIC_API_URL: 'http://kelto.example/api/v1',
    KELTO_ANDROID_MAPS_KEY: 'none',
  };
  return expo(['prebuild', '-p', 'android', '--no-install', '--clean'], { env });
}

/** Runs one after the other, until one fails. */
function inTurn(...works) {
  return async (options) => {
    let done = NOTHING_TO_DO;
    let output = '';
    for (const work of works) {
      done = await work(options);
      output += done.output;
      if (done.code !== 0) break;
    }
    return { ...done, output };
  };
}

async function jest(name, args, { only, onOutput }) {
  const file = path.join(ROOT, '.kelto', 'results', `${name}.json`);
  rmSync(file, { force: true });
  mkdirSync(path.dirname(file), { recursive: true });
  const report = ['--json', '--outputFile', file];
  const ran = await runNode(['node_modules/jest/bin/jest.js', ...args, ...only, ...report], {
    onOutput,
    env: { NODE_ENV: 'test', SECOND_GO: '1' },
  });
  return { ...ran, ...readResults(file) };
}

function readResults(file) {
  try {
    const results = JSON.parse(readFileSync(file, 'utf8'));
    return {
      passed: results.numPassedTests,
      // It isn't known how many tests are in a file that couldn't even run.
      failed: results.numFailedTests + results.numRuntimeErrorTestSuites,
      unsteady: results.testResults
        .flatMap(({ assertionResults }) => assertionResults)
        .filter(({ status, invocations }) => status === 'passed' && invocations > 1)
        .map(({ fullName }) => fullName),
    };
  } catch {
    // Jest failed before its first test. Its own output says why.
    return { passed: 0, failed: 0 };
  }
}

const BYTECODE = Buffer.from('c61fbc03c103191f', 'hex');

/** Builds the bundle for the Android app. A phone starts plain script much more slowly. */
async function buildBytecode() {
  const built = await build('android', { platform: 'android' });
  if (built.code !== 0) return built;
  const folder = path.join(ROOT, 'dist', 'android');
  const { fileMetadata } = JSON.parse(readFileSync(path.join(folder, 'metadata.json'), 'utf8'));
  const bundle = readFileSync(path.join(folder, fileMetadata.android.bundle));
  if (bundle.subarray(0, BYTECODE.length).equals(BYTECODE)) return built;
  return { code: 1, output: `${built.output}\nThe Android bundle is not Hermes bytecode.` };
}
