/**
 * A picture of one screen at phone size:
 *
 *     npm run look -- /passenger/home --dark --host passenger --out home.png
 *
 * Asks the service that runs already, else starts one for the moment.
 */
import path from 'node:path';
import { parseArgs } from 'node:util';
import { chromium } from 'playwright-core';

import { sites } from '@/backend/desk/sites';
import { startService } from '@/backend/service';

import { build, isFresh, SITES } from './builds.mjs';
import { findChromium } from './chromium.mjs';
import { endTogether } from './processes.mjs';
import { loadSettings, localServiceSettings } from './settings.mjs';

const SETTLED_MS = 600;

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    host: { type: 'string', default: 'passenger' },
    out: { type: 'string' },
    dark: { type: 'boolean', default: false },
    wait: { type: 'string', default: '2500' },
  },
});

async function main() {
  loadSettings();
  const { PORT, SEED_PASSWORD } = localServiceSettings();
  const isRunning = await fetch(`http://127.0.0.1:${PORT}/_desk/main`).then(
    (answer) => answer.ok,
    () => false,
  );
  const service = isRunning ? null : await startOwn(SEED_PASSWORD);
  const port = service ? new URL(service.url).port : PORT;
  try {
    await look(`http://${values.host}.localhost:${port}`, positionals[0] ?? '/');
  } finally {
    await service?.stop();
  }
}

async function startOwn(seedPassword: string) {
  const name = values.host === 'web' ? 'web' : 'desk';
  if (!isFresh(name)) {
    console.info(`Building the ${SITES[name].title} ...`);
    const { code, output } = await build(name);
    if (code !== 0) throw new Error(output);
  }
  return startService({ port: 0, seedPassword, sites: sites() });
}

async function look(origin: string, address: string) {
  const file = path.resolve(values.out ?? '.kelto/look.png');
  const browser = await chromium.launch({ executablePath: findChromium() });
  try {
    const page = await browser.newPage({
      viewport: { width: 390, height: 844 },
      deviceScaleFactor: 2,
      isMobile: true,
      hasTouch: true,
      locale: 'es-VE',
      colorScheme: values.dark ? 'dark' : 'light',
    });
    page.on('pageerror', (error) => console.error(`Page error: ${error.message}`));
    page.on('console', (message) => {
      if (message.type() === 'error') console.error(`Console: ${message.text()}`);
    });
    await page.goto(origin + address, { waitUntil: 'load' });
    await page.waitForTimeout(Number(values.wait) || SETTLED_MS);
    await page.screenshot({ path: file });
    console.info(file);
  } finally {
    await browser.close();
  }
}

endTogether();
main().then(
  () => process.exit(0),
  (error: Error) => {
    console.error(error.message);
    process.exit(1);
  },
);
