import { mkdirSync } from 'node:fs';
import type { Browser } from 'playwright-core';

import { sites } from '@/backend/desk/sites';
import { startService } from '@/backend/service';
import type { Service, ServiceOptions } from '@/backend/service';

import { launchBrowser, openScreen } from './browser';
import type { Screen, Site } from './browser';

export const PASSWORD = 'kelto-demo';

const PICTURES = '.kelto/failed-journeys';

interface Stage {
  service: Service;
  /** Opens a phone, or the browser build, with nothing stored. */
  open(site: Site, path?: string, look?: { dark: boolean }): Promise<Screen>;
}

let browser: Browser;
beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

/**
 * Runs one story in a new town. It also fails if a page has had an error. After any failure,
 * screenshots of all its pages are in `.kelto/failed-journeys`.
 */
export function journey(
  name: string,
  story: (stage: Stage) => Promise<void>,
  options: ServiceOptions = {},
): void {
  test(name, async () => {
    const service = await startService({
      port: 0,
      seedPassword: PASSWORD,
      sites: sites(),
      ...options,
    });
    const { port } = new URL(service.url);
    const screens: Screen[] = [];
    try {
      await story({
        service,
        async open(site, path, look) {
          const screen = await openScreen(browser, { site, port, path, ...look });
          screens.push(screen);
          return screen;
        },
      });
      expect(screens.flatMap(({ errors }) => errors)).toEqual([]);
    } catch (error) {
      // A page that has crashed can't be captured. Report the first failure, not this one.
      await takePictures(name, screens).catch(() => undefined);
      throw error;
    } finally {
      await Promise.all(screens.map(({ page }) => page.context().close()));
      await service.stop();
    }
  });
}

async function takePictures(name: string, screens: Screen[]): Promise<void> {
  mkdirSync(PICTURES, { recursive: true });
  const title = name.replaceAll(/\W+/g, '-');
  for (const [index, { page }] of screens.entries()) {
    await page.screenshot({ path: `${PICTURES}/${title}-${index + 1}.png` });
  }
}
