import { HOME, openTown } from './town';
import { type Smoothness, watchSlowed } from './watch';

const VEHICLES = 200;
/** Long enough for several answers about the vehicles, and for each of the home's other calls. */
const MEASURED_MS = 32_000;

/** Watches the passenger's home while all vehicles of the town are on their way. */
export async function measureOpenHome(): Promise<Smoothness> {
  const town = await openTown({ sim: true, simVehicles: VEHICLES });
  try {
    const page = await town.open('web', 'mixta', HOME);
    await page.getByLabel('Explorar mapa').waitFor();
    await page.waitForTimeout(8000);
    return await watchSlowed(page, MEASURED_MS);
  } finally {
    await town.close();
  }
}
