/**
 * `npm start`: sets up and starts everything on this machine, even from a fresh clone, and prints
 * the addresses.
 * `npm run dev`: the same, and shows changes at once (`--live`).
 * With `-- --fresh`, the town starts again with its sample data.
 */
import { createInterface } from 'node:readline/promises';

import { build, isFresh, SITES, startMetro } from './builds.mjs';
import { installPackages } from './packages.mjs';
import { answers, isTaken } from './ports.mjs';
import { runCommand, startNode } from './processes.mjs';
import { during } from './progress.mjs';
import { loadSettings, localServiceSettings } from './settings.mjs';
import { welcome } from './welcome.mjs';

const isLive = process.argv.includes('--live');

async function main() {
  loadSettings();
  const settings = localServiceSettings();
  if (process.argv.includes('--fresh') && (await mayEmpty())) settings.FRESH = 'on';
  if (await isTaken(settings.PORT)) {
    throw new Error(
      `Port ${settings.PORT} is in use. Stop the program that uses it, or choose another port with PORT=4001.`,
    );
  }
  await installPackages();
  if (isLive) settings.LIVE_APPS = await startLiveApps();
  else await buildApps();
  const service = startService(settings);
  const isUp = await Promise.race([
    // No time limit, since the service may wait for its database or load a large town. It ends if
    // it can't start.
    answers(`http://127.0.0.1:${settings.PORT}`, Infinity),
    service.ended.then(() => false),
  ]);
  if (isUp) {
    console.info(welcome(settings, { isLive }));
    await service.ended;
  }
  throw new Error('The service has stopped.');
}

/**
 * Whether the town may be emptied. This machine's own folder only has test data, but a database may
 * contain a real town.
 */
async function mayEmpty() {
  if (!process.env.DATABASE_URL) return true;
  const { host } = new URL(process.env.DATABASE_URL);
  const question = `This deletes every account and ride in the database at ${host}. Type "yes" to continue: `;
  if (process.stdin.isTTY && (await ask(question)) === 'yes') return true;
  throw new Error('Nothing was deleted. Start without --fresh, or without DATABASE_URL.');
}

async function ask(question) {
  const terminal = createInterface({ input: process.stdin, output: process.stdout });
  const answer = await terminal.question(question);
  terminal.close();
  return answer.trim().toLowerCase();
}

async function buildApps() {
  const stale = Object.keys(SITES).filter((name) => !isFresh(name));
  if (stale.length === 0) return;
  const titles = stale.map((name) => SITES[name].title).join(' and the ');
  const built = await during(`Building the ${titles}`, () =>
    Promise.all(stale.map((name) => build(name))),
  );
  const failed = built.find(({ code }) => code !== 0);
  if (failed) throw new Error(`${failed.output}\nThe app could not be built.`);
}

async function startLiveApps() {
  const names = Object.keys(SITES);
  const addresses = await Promise.all(names.map(startMetro));
  return names.map((name, index) => `${name}=${addresses[index]}`).join(' ');
}

function startService(env) {
  const program = isLive
    ? ['node_modules/tsx/dist/cli.mjs', 'watch', '--clear-screen=false', 'backend/main.ts']
    : ['--import', 'tsx', 'backend/main.ts'];
  return startNode(program, { env, stdio: ['ignore', 'inherit', 'inherit'], endsItself: true });
}

runCommand(main);
