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

// The script is split into files that several screens share, so a missing one only shows on the
// screens that need it.
journey('every address of the browser build opens and is accessible', async ({ open }) => {
  const browser = await open('web', '/login');
  const { page } = browser;
  const pages = [page];
  // More pages at once would only slow each other down.
  const most = Math.min(4, availableParallelism());
  while (pages.length < most) pages.push(await page.context().newPage());
  pages.slice(1).forEach((tab) => tab.on('pageerror', (error) => browser.errors.push(`${error}`)));

  // Otherwise, a fade would be checked halfway.
  await Promise.all(pages.map((tab) => tab.emulateMedia({ reducedMotion: 'reduce' })));

  const barriers = new Map<string, string>();
  /** Checks each view once, and remembers where it was found. */
  async function visit(addresses: string[]) {
    const judged = new Map<string, string>();
    const waiting = [...addresses];
    const walk = async (tab: Page) => {
      for (let address = waiting.pop(); address; address = waiting.pop()) {
        await tab.goto(new URL(address, page.url()).href, { waitUntil: 'commit' });
        await tab.locator('#start').waitFor({ state: 'detached' });
        await tab.getByLabel('Cargando').first().waitFor({ state: 'hidden' });
        // Some addresses show the same as another one.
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
