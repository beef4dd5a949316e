/**
 * `npm test` runs every step. With names it runs only those, and passes the rest to Jest, as in
 * `npm run unit -- core/api`.
 */
import { needChromium } from './chromium.mjs';
import { installPackages } from './packages.mjs';
import { ROOT, runCommand } from './processes.mjs';
import { loadTestSettings } from './settings.mjs';

// The groups run one after the other, and the lanes of a group side by side. The last two steps
// have the machine to themselves, because their tests also check how long things take.
const EVERYTHING = [
  [
    ['types', 'lint'],
    ['web', 'desk', 'bytecode', 'android', 'phone'],
  ],
  [['unit', 'journeys']],
];

const WITH_JEST = ['phone', 'unit', 'journeys'];

async function main() {
  loadTestSettings();
  await installPackages();
  const { STEPS } = await import('./steps.mjs');
  const names = process.argv.slice(2).filter((name) => Object.hasOwn(STEPS, name));
  const options = {
    only: process.argv.slice(2).filter((name) => !names.includes(name)),
    // A developer who runs a single step wants to follow it.
    isShown: names.length === 1,
  };

  const groups = names.length > 0 ? [[names]] : EVERYTHING;
  // Jest doesn't find all files there. A folder may get such a name by a second download.
  if (groups.flat(2).some((name) => WITH_JEST.includes(name)) && /[()[\]{}]/.test(ROOT)) {
    throw new Error(`These tests can’t run in a folder with brackets in its path: ${ROOT}`);
  }
  // The browser tests are the last step. If there is no browser, say so at once.
  if (groups.flat(2).includes('journeys')) process.env.CHROMIUM_PATH = await needChromium();

  const done = [];
  const runInTurn = async (lane) => {
    for (const name of lane) {
      done.push({ name, ...(await report(name, STEPS[name], options)) });
    }
  };
  for (const lanes of groups) {
    await Promise.all(lanes.map(runInTurn));
  }

  const sum = (count) => done.reduce((total, step) => total + (step[count] ?? 0), 0);
  if (done.some((step) => 'passed' in step)) {
    console.info(`\n${sum('passed')} passed, ${sum('failed')} failed`);
  }
  const failed = done.filter(({ code }) => code !== 0).map(({ name }) => name);
  if (failed.length > 0) console.info(`Failed steps: ${failed.join(', ')}`);
  return failed.length === 0 ? 0 : 1;
}

async function report(name, step, { only, isShown }) {
  const start = Date.now();
  let wasShown = false;
  const onOutput = (text) => {
    wasShown = true;
    process.stdout.write(text);
  };
  const done = await step({ only, onOutput: isShown ? onOutput : undefined }).catch((error) => ({
    code: 1,
    output: error.message,
  }));
  const seconds = ((Date.now() - start) / 1000).toFixed(1);
  const isGood = done.code === 0;
  console.info(`${isGood ? '✓' : '✗'} ${name.padEnd(9)} ${seconds.padStart(6)} s`);
  for (const test of done.unsteady ?? []) console.info(`  passed only on the second try: ${test}`);
  if (!isGood && !wasShown) console.info(`\n${done.output.trim()}\n`);
  return done;
}

runCommand(main);
