/*
 * Checks how the browser build copes with scripts that come late, can't be fetched or are gone,
 * with slow fonts, and with a limit on its first download. Most journeys open a page normally
 * first, then change the network, and only then take the step that needs more files. The last one
 * compares script sizes with an empty app, which must already be in `dist/empty`.
 */
import { readdirSync } from 'node:fs';
import type { Page } from 'playwright-core';

import { signIn as signInElsewhere } from '@/backend/testing/people';
import { scriptBytes } from '@/scripts/measure/scriptBytes';

import { journey, PASSWORD } from './journey';
import { signIn } from './signIn';

const FOLDER = '/_expo/static/js/web/';
const SCRIPTS = `**${FOLDER}*.js`;

async function choosePassenger(page: Page) {
  await page.getByLabel('Elegir modo pasajero').click();
}
const signInStands = (page: Page) => page.getByText('Entrar a Kelto').waitFor();

journey('screens open even if the files that they share arrive last', async ({ open }) => {
  const { page } = await open('web', '/mode');
  await page.route(SCRIPTS, async (route) => {
    const isShared = route.request().url().includes('/shared-');
    await new Promise((resolve) => setTimeout(resolve, isShared ? 1500 : 0));
    await route.continue();
  });
  // This screen and its layouts need files that several screens share.
  await page.goto(new URL('/passenger/login', page.url()).href);
  // Seeing this text proves that the shared files were really late. Without it, the journey could
  // pass although nothing was delayed.
  await page.getByText('Cargando…').waitFor();
  await signInStands(page);
  await page.getByText('Regístrate').click();
  await page.getByText('Crea tu cuenta').waitFor();
});

journey(
  'a screen that is opened without a connection appears when it returns',
  async ({ open }) => {
    const { page } = await open('web', '/mode');
    // The first screen has to stand before the connection goes, or it would be this screen that
    // fails to load.
    await page.getByLabel('Elegir modo pasajero').waitFor();
    await page.context().setOffline(true);
    await choosePassenger(page);
    await page.getByText('Sin conexión').waitFor();
    await page.context().setOffline(false);
    await signInStands(page);
    await page.getByText('Sin conexión').waitFor({ state: 'hidden' });
  },
);

journey('an open page reloads once whenever a release has removed its files', async ({ open }) => {
  const { page } = await open('web', '/mode');
  await page.getByLabel('Elegir modo pasajero').waitFor();
  let starts = 0;
  let releases = 1;
  // With `starts` at 0 and `releases` at 1, scripts get a 404. The reload raises `starts` to 1,
  // and they load again. Setting `releases` to 2 repeats this: 1 is below 2 until the second
  // reload.
  await page.route(SCRIPTS, (route) =>
    starts < releases ? route.fulfill({ status: 404 }) : route.continue(),
  );
  // Added after the first opening, so that only later page loads count. A reload too many would
  // break the exact numbers expected below.
  page.on('request', (request) => {
    if (request.isNavigationRequest()) starts += 1;
  });
  await choosePassenger(page);
  await signInStands(page);
  expect(starts).toBe(1);
  releases = 2;
  await page.getByText('Regístrate').click();
  await page.getByText('Crea tu cuenta').waitFor();
  expect(starts).toBe(2);
});

journey(
  'a session that ends before the fonts have loaded is still reported',
  async ({ service, open }) => {
    const browser = await open('web', '/login');
    const { page } = browser;
    await signIn(browser, 'mixta@example.com', PASSWORD);
    const address = page.url();
    // Away from the app, the page can't notice that its session ends. It finds out when it returns
    // to the address.
    await page.goto('about:blank');
    const { call } = await signInElsewhere(service, 'mixta');
    await call('POST', '/client/security/revoke-sessions');
    // The fonts need at least two seconds, so the news about the session has time to arrive before
    // them.
    await page.route('**/*.ttf', async (route) => {
      await new Promise((resolve) => setTimeout(resolve, 2000));
      await route.continue();
    });
    await page.goto(address);
    await page.getByText('Tu sesión venció').waitFor();
  },
);

// Use `lazy(() => import(...))` for components that the first screens don't show.
journey('the first screen loads little more script than an empty app', async ({ open }) => {
  const { page } = await open('web');
  // `open` doesn't hand out the document's response, but a reload returns it with its headers.
  const again = await page.reload();
  expect(again?.headers()['content-encoding']).toBe('br');
  await page.getByLabel('Elegir modo pasajero').waitFor();
  // Scripts that are requested after the button has appeared must be counted, too.
  await page.waitForLoadState('networkidle');
  const fetched = await page.evaluate(() =>
    performance.getEntriesByType('resource').map(({ name }) => new URL(name).pathname),
  );
  const scripts = new Set(fetched.filter((file) => file.startsWith(FOLDER)));
  const empty = readdirSync(`dist/empty${FOLDER}`)
    .filter((file) => file.endsWith('.js'))
    .map((file) => FOLDER + file);
  // If the empty app had 400,000 bytes of script, the first screen would have to stay below
  // 540,000.
  expect(scriptBytes('web', [...scripts]) / scriptBytes('empty', empty)).toBeLessThan(1.35);
});
