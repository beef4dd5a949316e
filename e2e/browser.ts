import { chromium } from 'playwright-core';
import type { Browser, Frame, Locator, Page } from 'playwright-core';

import { DRIVER_THEME_STORAGE_KEY, KELTO_THEME_STORAGE_KEY } from '@/core/storage/keys';
import type { ThemeMode } from '@/core/theme/themeMode';

export type Site = 'passenger' | 'driver' | 'web';

/** One of the service's pages, at the size of a phone's screen. */
export interface Screen {
  page: Page;
  /** Where the app runs. On the simulated phone, this is a frame of the page. */
  app: Frame;
  /** Changes what the app finds on its device, as in `hand('reachability', 'set', false)`. */
  hand(capability: string, action: string, ...values: unknown[]): Promise<unknown>;
  /** The errors in the page since it was opened. */
  errors: string[];
}

const PATIENCE_MS = 15_000;

export const launchBrowser = (): Promise<Browser> =>
  chromium.launch({ executablePath: process.env.CHROMIUM_PATH });

interface Address {
  site: Site;
  port: string | number;
  path?: string;
  /** Sets the app to dark, like its own setting. */
  dark?: boolean;
}

export async function openScreen(
  browser: Browser,
  { site, port, path = '/', dark = false }: Address,
): Promise<Screen> {
  const context = await browser.newContext({
    viewport: { width: 390, height: 844 },
    deviceScaleFactor: 2,
    isMobile: true,
    hasTouch: true,
    locale: 'es-VE',
    timezoneId: 'America/Caracas',
    colorScheme: dark ? 'dark' : 'light',
  });
  const page = await context.newPage();
  page.setDefaultTimeout(PATIENCE_MS);
  if (dark) await page.addInitScript(storeTheme, ['dark', ...THEME_KEYS]);
  const errors: string[] = [];
  page.on('pageerror', (error) => errors.push(error.stack || `${error}`));
  await page.goto(`http://${site}.localhost:${port}${path}`);
  const app = site === 'web' ? page.mainFrame() : await phoneScreen(page);
  return {
    page,
    app,
    errors,
    hand: (...call) =>
      app.evaluate(([capability, action, ...values]) => {
        const phone = (globalThis as unknown as { keltoPhone: Controls }).keltoPhone;
        return phone[capability as string]?.[action as string]?.(...values);
      }, call as unknown[]),
  };
}

/** Waits until something is visible without scrolling. */
export const comesInSight = (what: Locator) =>
  what.evaluate(
    (element, patienceMs) =>
      new Promise<void>((resolve, reject) => {
        const see = ([entry]: IntersectionObserverEntry[]) => entry?.isIntersecting && resolve();
        new IntersectionObserver(see, { threshold: 0.95 }).observe(element);
        setTimeout(() => reject(new Error(`Out of sight: ${element.textContent}`)), patienceMs);
      }),
    PATIENCE_MS,
  );

const THEME_KEYS = [KELTO_THEME_STORAGE_KEY, DRIVER_THEME_STORAGE_KEY];

/** Sets the theme for everything that is opened from now on in the same browser. */
export const setTheme = (page: Page, mode: ThemeMode) =>
  page.evaluate(storeTheme, [mode, ...THEME_KEYS]);

/** Runs in the page. Writes to the browser's storage and the simulated phone's. */
function storeTheme([mode = '', ...keys]: string[]) {
  for (const key of keys) {
    localStorage.setItem(`secure:${key}`, mode);
    localStorage.setItem(`phone:secureStore/${key}`, JSON.stringify(mode));
  }
}

type Controls = Record<string, Record<string, (...values: unknown[]) => unknown>>;

async function phoneScreen(page: Page): Promise<Frame> {
  const frame = await (await page.waitForSelector('iframe')).contentFrame();
  if (!frame) throw new Error('The phone has no screen.');
  await frame.waitForURL(/localhost/);
  await frame.waitForLoadState();
  return frame;
}
