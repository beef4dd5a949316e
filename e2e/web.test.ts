import { readdirSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import type { Page } from 'playwright-core';

import { barriersOn } from './barriers';
import { setTheme } from './browser';
import { journey, PASSWORD } from './journey';
import { signIn } from './signIn';

const ADDRESSES = readdirSync('screens', { recursive: true, encoding: 'utf8' })
  .filter((file) => !/_layout|\+|\.web\./.test(file))
  .map((file) => `/${file.replace(/\.tsx$/, '').replace(/\/?index$/, '')}`.replace('[id]', 'x'));
const SIGNED_OUT = ['/mode', '/login', '/register'].concat(
  ['login', 'register', 'forgot', 'onboarding'].map((name) => `/passenger/${name}`),
);

// The bundle is cut into files by what routes share: a missing piece shows only where it is needed.
journey('every address of the browser build opens, to everybody', async ({ open }) => {
  const browser = await open('web', '/login');
  const { page } = browser;
  const pages = [page];
  // More starts at once would only keep each other waiting.
  const most = Math.min(4, availableParallelism());
  while (pages.length < most) pages.push(await page.context().newPage());
  pages.slice(1).forEach((tab) => tab.on('pageerror', (error) => browser.errors.push(`${error}`)));

  // A fade would be judged half-way.
  await Promise.all(pages.map((tab) => tab.emulateMedia({ reducedMotion: 'reduce' })));

  const barriers = new Map<string, string>();
  /** Judges each view once, and tells where it was found. */
  async function visit(addresses: string[]) {
    const judged = new Map<string, string>();
    const waiting = [...addresses];
    const walk = async (tab: Page) => {
      for (let address = waiting.pop(); address; address = waiting.pop()) {
        await tab.goto(new URL(address, page.url()).href, { waitUntil: 'commit' });
        await tab.locator('#start').waitFor({ state: 'detached' });
        await tab.getByLabel('Cargando').first().waitFor({ state: 'hidden' });
        // About half of the addresses show the same as another one.
        const text = await tab.locator('#root').innerText();
        if (judged.has(text)) continue;
        judged.set(text, address);
        const found = await barriersOn(tab.mainFrame());
        for (const barrier of found) barriers.set(barrier, address);
      }
    };
    await Promise.all(pages.map(walk));
    return [...judged.values()];
  }
  await visit(SIGNED_OUT);
  await setTheme(page, 'dark');
  await visit(SIGNED_OUT);
  await page.goto(new URL('/login', page.url()).href);
  await signIn(browser, 'mixta@example.com', PASSWORD);
  const views = await visit(ADDRESSES);
  await setTheme(page, 'light');
  await visit(views);
  expect(Object.fromEntries(barriers)).toEqual({});
});
