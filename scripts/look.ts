/**
 * Takes a screenshot at phone size:
 *
 *     npm run look -- /passenger/wallet --as pasajera@example.com --dark --out wallet.png
 *
 * Uses the service that is already running, or starts one just for the screenshot.
 */
import { resolve } from 'node:path';
import { parseArgs } from 'node:util';

import { sites } from '@/backend/desk/sites';
import { startService } from '@/backend/service';
import { launchBrowser, openScreen } from '@/e2e/browser';
import type { Site } from '@/e2e/browser';
import { signIn } from '@/e2e/signIn';

import { build, isFresh, SITES } from './builds.mjs';
import { needChromium } from './chromium.mjs';
import { runCommand } from './processes.mjs';
import { loadSettings, localServiceSettings } from './settings.mjs';

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    host: { type: 'string', default: 'passenger' },
    out: { type: 'string', default: '.kelto/look.png' },
    // An account to sign in with, such as pasajera@example.com.
    as: { type: 'string' },
    dark: { type: 'boolean', default: false },
    // In milliseconds. Long enough for the splash screen and the service's first answers.
    wait: { type: 'string', default: '3000' },
  },
});
const site = values.host as Site;

async function main() {
  loadSettings();
  process.env.CHROMIUM_PATH = await needChromium();
  const { PORT, SEED_PASSWORD } = localServiceSettings();
  if (await isKelto(PORT)) return look(PORT, SEED_PASSWORD);
  const service = await startOwn(SEED_PASSWORD);
  await look(new URL(service.url).port, SEED_PASSWORD);
  await service.stop();
}

const isKelto = (port: string) =>
  fetch(`http://127.0.0.1:${port}/_desk/main.ts`).then(
    (answer) => answer.ok,
    () => false,
  );

async function startOwn(seedPassword: string) {
  const name = site === 'web' ? 'web' : 'desk';
  if (!isFresh(name)) {
    console.info(`Building the ${SITES[name].title} ...`);
    const { code, output } = await build(name);
    if (code !== 0) throw new Error(output);
  }
  return startService({ port: 0, seedPassword, sites: sites() });
}

async function look(port: string, password: string) {
  const browser = await launchBrowser();
  const path = positionals[0] ?? '/';
  const screen = await openScreen(browser, {
    site,
    port,
    path: values.as ? '/login' : path,
    dark: values.dark,
  });
  const { page, errors } = screen;
  if (values.as) {
    // Answer the app's questions beforehand, since they would cover the picture.
    await screen.hand('notifications', 'setPermission', 'granted');
    await screen.hand('location', 'setPermission', 'granted', 'granted');
    await signIn(screen, values.as, password);
    await page.goto(new URL(path, page.url()).href);
  }
  await page.waitForTimeout(Number(values.wait));
  await page.screenshot({ path: values.out });
  for (const error of errors) console.error(error);
  console.info(resolve(values.out));
  await browser.close();
}

runCommand(main);
