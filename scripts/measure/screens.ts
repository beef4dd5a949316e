import staticFiles from '@fastify/static';
import type { FastifyPluginAsync } from 'fastify';

import { type AppName, BUILT_FILES, sendBuiltApp } from '@/backend/desk/apps';
import { startService } from '@/backend/service';
import { ONBOARDING_COMPLETE_KEY } from '@/core/storage/keys';
import { launchBrowser } from '@/e2e/browser';

import { slowDown } from './watch';

interface Opening {
  /** The folder below `dist/`. */
  app: string;
  path: string;
  /** This text is shown, with nothing over it, once the screen can be used. */
  text: string;
}

const OPENINGS = {
  empty: { app: 'empty', path: '/', text: 'Hola' },
  first: { app: 'web', path: '/', text: 'Elegir modo viajero' },
  signIn: { app: 'web', path: '/passenger/login', text: 'Entrar a Kelto' },
} satisfies Record<string, Opening>;

type Name = keyof typeof OPENINGS;
const NAMES = Object.keys(OPENINGS) as Name[];

const RUNS = 5;

export interface ScreenCost {
  ms: number;
  /** Everything that was transferred before the screen could be used. */
  bytes: number;
}

/** Opens each screen several times in a browser that has never seen it. Returns medians. */
export async function measureScreens(): Promise<Record<Name, ScreenCost>> {
  const service = await startService({ port: 0, sites: bothApps });
  const { port } = new URL(service.url);
  const costs: Record<Name, ScreenCost[]> = { empty: [], first: [], signIn: [] };
  // The first round only warms up the server.
  for (let round = 0; round <= RUNS; round += 1) {
    for (const name of NAMES) {
      const cost = await open(OPENINGS[name], port);
      if (round > 0) costs[name].push(cost);
    }
  }
  await service.stop();
  const typical = (name: Name): ScreenCost => ({
    ms: median(costs[name].map(({ ms }) => ms)),
    bytes: median(costs[name].map(({ bytes }) => bytes)),
  });
  return { empty: typical('empty'), first: typical('first'), signIn: typical('signIn') };
}

/** Serves each app under the name of its folder, in the same way as the service's own pages. */
const bothApps: FastifyPluginAsync = async (server) => {
  await server.register(staticFiles, BUILT_FILES);
  server.get('/*', (request, reply) =>
    sendBuiltApp(request.host.split('.')[0] as AppName, request, reply),
  );
};

async function open({ app, path, text }: Opening, port: string): Promise<ScreenCost> {
  const browser = await launchBrowser();
  try {
    const page = await browser.newPage({
      viewport: { width: 390, height: 844 },
      deviceScaleFactor: 2,
      isMobile: true,
      hasTouch: true,
    });
    await slowDown(page);
    let bytes = 0;
    const devTools = await page.context().newCDPSession(page);
    await devTools.send('Network.enable');
    devTools.on('Network.dataReceived', ({ encodedDataLength }) => (bytes += encodedDataLength));
    await page.addInitScript((key) => localStorage.setItem(key, '1'), guideSeen);
    await page.goto(`http://${app}.localhost:${port}${path}`, { waitUntil: 'commit' });
    const usable = await page.waitForFunction(usableAt, text, { polling: 'raf' });
    return { ms: Number(await usable.jsonValue()), bytes };
  } finally {
    await browser.close();
  }
}

export const guideSeen = `secure:${ONBOARDING_COMPLETE_KEY}`;

/**
 * Runs in the page at each frame, and checks whether the text is there and can be touched. What one
 * frame finds is painted by the next.
 */
function usableAt(text: string): number | false {
  const texts = document.createTreeWalker(document, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const element = texts.currentNode.parentElement;
    if (!element || texts.currentNode.textContent !== text) continue;
    if (!element.checkVisibility({ opacityProperty: true, visibilityProperty: true })) continue;
    const { x, y, width, height } = element.getBoundingClientRect();
    const top = document.elementFromPoint(x + width / 2, y + height / 2);
    if (!top || !(top.contains(element) || element.contains(top))) continue;
    if (document.documentElement.dataset.found) return performance.now();
    document.documentElement.dataset.found = 'yes';
  }
  return false;
}

export const median = (values: number[]) =>
  values.toSorted((a, b) => a - b)[values.length >> 1] ?? NaN;
