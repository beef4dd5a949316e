import { sites } from '@/backend/desk/sites';
import { startService } from '@/backend/service';
import { launchBrowser, openScreen } from '@/e2e/browser';
import { signIn } from '@/e2e/signIn';

import { SLOWED } from './screens';

const VEHICLES = 200;
const PASSWORD = 'measured';
const MEASURED_MS = 16_000;

export interface GlideCost {
  /** Frames a second while all vehicles move. */
  frames: number;
  /** The longest that the page could not answer a finger. */
  longestTaskMs: number;
}

/** Watches the map of the browser build while 200 vehicles drive through the town. */
export async function measureVehicles(): Promise<GlideCost> {
  const service = await startService({
    port: 0,
    seedPassword: PASSWORD,
    sites: sites(),
    sim: true,
    simVehicles: VEHICLES,
  });
  const browser = await launchBrowser();
  try {
    const { port } = new URL(service.url);
    const screen = await openScreen(browser, { site: 'web', port, path: '/login' });
    const { page } = screen;
    await signIn(screen, 'mixta@example.com', PASSWORD);
    await page.goto(new URL('/passenger/tracking', page.url()).href);
    await page.getByText(`${VEHICLES} visibles`).waitFor();
    await page.getByLabel('Maximizar mapa').click();
    // The second answer sets them moving.
    await page.waitForTimeout(7000);
    const devTools = await page.context().newCDPSession(page);
    await devTools.send('Emulation.setCPUThrottlingRate', { rate: SLOWED });
    return await page.evaluate(watch, MEASURED_MS);
  } finally {
    await browser.close();
    await service.stop();
  }
}

/** Runs in the page. */
async function watch(durationMs: number): Promise<GlideCost> {
  let frames = 0;
  let longestTaskMs = 0;
  new PerformanceObserver((list) => {
    for (const { duration } of list.getEntries()) longestTaskMs = Math.max(longestTaskMs, duration);
  }).observe({ type: 'longtask' });
  const start = performance.now();
  while (performance.now() - start < durationMs) {
    await new Promise(requestAnimationFrame);
    frames += 1;
  }
  return { frames: (frames * 1000) / (performance.now() - start), longestTaskMs };
}
