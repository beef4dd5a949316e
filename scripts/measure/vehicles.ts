/*
 * Simulates 200 vehicles, opens the tracking map in a browser as a signed-in passenger and returns
 * the smoothness that `watchSlowed` finds. The processor is slowed only at that last step, so
 * signing in and loading run at full speed and stay out of the figures. Once the browser is open,
 * it and the service are closed even if a step fails.
 */
import { sites } from '@/backend/desk/sites';
import { startService } from '@/backend/service';
import { launchBrowser, openScreen } from '@/e2e/browser';
import { signIn } from '@/e2e/signIn';

import { type Smoothness, watchSlowed } from './watch';

const VEHICLES = 200;
const PASSWORD = 'measured';
const MEASURED_MS = 16_000;

/** Watches the map of the browser build while 200 vehicles drive through the town. */
export async function measureVehicles(): Promise<Smoothness> {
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
    // The label contains the count, so measuring can't begin with fewer vehicles shown.
    await page.getByText(`${VEHICLES} visibles`).waitFor();
    await page.getByLabel('Maximizar mapa').click();
    // Vehicles start to move at the second answer.
    await page.waitForTimeout(7000);
    return await watchSlowed(page, MEASURED_MS);
  } finally {
    await browser.close();
    await service.stop();
  }
}
