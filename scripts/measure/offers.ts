import { askForSeats, OPERATION, openTown, startDay } from './town';
import { type Smoothness, watchSlowed } from './watch';

const OFFERS = 12;
/** Long enough for the offers to arrive, and for several calls. */
const MEASURED_MS = 16_000;

/** Watches the operation screen while people ask its driver for seats. */
export async function measureOffers(): Promise<Smoothness> {
  const town = await openTown();
  try {
    await startDay(town.service);
    const page = await town.open('driver', 'mixta', OPERATION);
    await page.frameLocator('iframe').getByText('AUTOPILOTO').first().waitFor();
    await page.waitForTimeout(3000);
    const watched = watchSlowed(page, MEASURED_MS);
    askForSeats(town.service, OFFERS);
    return await watched;
  } finally {
    await town.close();
  }
}
