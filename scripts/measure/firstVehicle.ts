import type { Page } from 'playwright-core';

import { median } from './screens';
import { HOME, openTown } from './town';
import { slowDown } from './watch';

const RUNS = 5;

/** Until a passenger who opens the app sees a vehicle drive on the home's map. */
export async function measureFirstVehicle(): Promise<number> {
  const town = await openTown({ sim: true });
  try {
    const signedIn = await town.open('web', 'mixta', HOME);
    const times: number[] = [];
    for (let run = 0; run < RUNS; run += 1) times.push(await open(signedIn));
    return median(times);
  } finally {
    await town.close();
  }
}

/** Another page of the same phone, with nothing in its cache. */
async function open(signedIn: Page): Promise<number> {
  const page = await signedIn.context().newPage();
  const devTools = await page.context().newCDPSession(page);
  await devTools.send('Network.clearBrowserCache');
  await slowDown(page);
  await page.goto(new URL(HOME, signedIn.url()).href, { waitUntil: 'commit' });
  const moving = await page.waitForFunction(movesAt, undefined, { polling: 'raf' });
  const ms = await moving.jsonValue();
  await page.close();
  return Number(ms);
}

/**
 * Runs in the page with each frame. When the map itself moves, all its markers do: one has to move
 * while another stands, as the passenger's own does.
 */
function movesAt(): number | false {
  const markers = document.querySelectorAll<HTMLElement>(
    '[aria-label="Mapa de tu trayecto"] [style*="will-change: transform"]',
  );
  let [moving, standing] = [0, 0];
  for (const { dataset, style } of markers) {
    if (dataset.last === style.transform) standing += 1;
    else if (dataset.last) moving += 1;
    dataset.last = style.transform;
  }
  return moving > 0 && standing > 0 && performance.now();
}
