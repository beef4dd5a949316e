import type { Page } from 'playwright-core';

import { median } from './screens';
import { HOME, openTown } from './town';
import { slowDown } from './watch';

const RUNS = 5;

export interface FirstVehicle {
  /** Until the passenger's home is shown. */
  homeMs: number;
  /** Until a vehicle moves on its map. */
  movingMs: number;
}

/** Opens the app as a passenger and waits for a vehicle. Returns medians. */
export async function measureFirstVehicle(): Promise<FirstVehicle> {
  const town = await openTown({ sim: true });
  try {
    const signedIn = await town.open('web', 'mixta', HOME);
    const home = signedIn.url();
    // Otherwise, this page would go on polling and rendering beside the measured ones.
    await signedIn.goto('about:blank');
    const runs: FirstVehicle[] = [];
    // The first run only warms up the service.
    for (let run = 0; run <= RUNS; run += 1) runs.push(await open(signedIn, home));
    const typical = (time: keyof FirstVehicle) => median(runs.slice(1).map((run) => run[time]));
    return { homeMs: typical('homeMs'), movingMs: typical('movingMs') };
  } finally {
    await town.close();
  }
}

/** Opens another page of the same phone, with nothing in its cache. */
async function open(signedIn: Page, home: string): Promise<FirstVehicle> {
  const page = await signedIn.context().newPage();
  const devTools = await page.context().newCDPSession(page);
  await devTools.send('Network.clearBrowserCache');
  await slowDown(page);
  await page.goto(home, { waitUntil: 'commit' });
  const shown = await page.waitForFunction(homeAt, undefined, { polling: 'raf' });
  const moving = await page.waitForFunction(movesAt, undefined, { polling: 'raf' });
  const times = {
    homeMs: Number(await shown.jsonValue()),
    movingMs: Number(await moving.jsonValue()),
  };
  await page.close();
  return times;
}

/** Runs in the page at each frame, like `movesAt`. */
function homeAt(): number | false {
  return document.querySelector('[aria-label="Explorar mapa"]') !== null && performance.now();
}

/**
 * Finds out when a vehicle moves. Vehicles can be pressed, but the passenger's own dot can't. When
 * the map itself moves, all markers do. So a vehicle counts as moving once it has moved several
 * times while something else stands still.
 */
function movesAt(): number | false {
  const moved: HTMLElement[] = [];
  let standing = 0;
  for (const marker of document.querySelectorAll<HTMLElement>(
    '[aria-label="Mapa de tu trayecto"] [style*="will-change: transform"]',
  )) {
    const { dataset, style } = marker;
    if (dataset.last === style.transform) standing += 1;
    else if (dataset.last && marker.role === 'button') moved.push(marker);
    dataset.last = style.transform;
  }
  if (standing === 0) return false;
  for (const { dataset } of moved) {
    dataset.steps = `${Number(dataset.steps ?? 0) + 1}`;
    if (dataset.steps === '3') return performance.now();
  }
  return false;
}
