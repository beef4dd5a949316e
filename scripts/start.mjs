/**
 * `npm start`: everything on this machine, from a fresh clone to the printed addresses.
 * `npm run dev`: the same, and what is changed shows at once (`--live`).
 */
import { build, isFresh, SITES, startMetro } from './builds.mjs';
import { installPackages } from './packages.mjs';
import { isTaken } from './ports.mjs';
import { endTogether, startNode, stopAll } from './processes.mjs';
import { during } from './progress.mjs';
import { loadSettings, localServiceSettings } from './settings.mjs';
import { welcome } from './welcome.mjs';

const isLive = process.argv.includes('--live');
const READY_WITHIN_MS = 30_000;

async function main() {
  loadSettings();
  const settings = localServiceSettings();
  if (await isTaken(settings.PORT)) {
    throw new Error(
      `Port ${settings.PORT} is in use: end what runs there, or choose another one with PORT=4001.`,
    );
  }
  await installPackages();
  const apps = isLive ? await startLiveApps() : await buildApps();
  const service = startService({ ...settings, ...apps });
  await Promise.race([answerAt(settings.PORT), service.ended]);
  if (service.exitCode === null) console.info(welcome(settings, { isLive }));
  await service.ended;
  throw new Error('The service has ended.');
}

async function buildApps() {
  const stale = Object.keys(SITES).filter((name) => !isFresh(name));
  if (stale.length === 0) return {};
  const titles = stale.map((name) => SITES[name].title).join(' and ');
  const built = await during(`Building the ${titles}`, () =>
    Promise.all(stale.map((name) => build(name))),
  );
  const failed = built.find(({ code }) => code !== 0);
  if (failed) throw new Error(`${failed.output}\nThe app could not be built.`);
  return {};
}

async function startLiveApps() {
  const names = Object.keys(SITES);
  const addresses = await Promise.all(names.map(startMetro));
  return { LIVE_APPS: names.map((name, index) => `${name}=${addresses[index]}`).join(' ') };
}

function startService(env) {
  const program = isLive
    ? ['node_modules/tsx/dist/cli.mjs', 'watch', '--clear-screen=false', 'backend/main.ts']
    : ['--import', 'tsx', 'backend/main.ts'];
  return startNode(program, { env, stdio: ['ignore', 'ignore', 'inherit'] });
}

async function answerAt(port) {
  const deadline = Date.now() + READY_WITHIN_MS;
  while (Date.now() < deadline) {
    const answer = await fetch(`http://127.0.0.1:${port}/`).catch(() => null);
    if (answer) return;
    await new Promise((resolve) => setTimeout(resolve, 100));
  }
  throw new Error('The service does not answer.');
}

endTogether();
main().catch(async (error) => {
  console.error(error.message);
  await stopAll();
  process.exit(1);
});
