import type { Page } from 'playwright-core';

import { askForSeats, HOME, OPERATION, openTown, startDay } from './town';

/** Long enough to count the regular calls, although not every interval fits into it exactly. */
const WATCHED_MS = 60_000;
const TEN_MINUTES_MS = 600_000;

export interface Traffic {
  calls: number;
  /** The size of the answers and live messages, as they are transferred. */
  bytes: number;
  /** By path, the largest first. */
  costliest: { path: string; calls: number; bytes: number }[];
}

export interface AllTraffic {
  home: Traffic;
  operation: Traffic;
  background: Traffic;
}

/**
 * Measures the traffic of two open screens, and of one behind another app. One minute stands for
 * ten.
 */
export async function measureTraffic(): Promise<AllTraffic> {
  const town = await openTown({ sim: true });
  try {
    await startDay(town.service);
    const home = await town.open('web', 'mixta', HOME);
    const operation = await town.open('driver', 'mixta', OPERATION);
    const background = await town.open('web', 'mixta', HOME);
    await home.waitForTimeout(10_000);
    await background.evaluate(leave);
    askForSeats(town.service, 2);
    await home.waitForTimeout(2000);
    const [ofHome, ofOperation, ofBackground] = await Promise.all(
      [home, operation, background].map(listen),
    );
    return { home: ofHome!, operation: ofOperation!, background: ofBackground! };
  } finally {
    await town.close();
  }
}

/** Runs in the page, as if another app came to the front. */
function leave() {
  Object.defineProperty(document, 'visibilityState', { value: 'hidden' });
  Object.defineProperty(document, 'hidden', { value: true });
  document.dispatchEvent(new Event('visibilitychange', { bubbles: true }));
}

async function listen(page: Page): Promise<Traffic> {
  const devTools = await page.context().newCDPSession(page);
  const paths = new Map<string, string>();
  const costs = new Map<string, [calls: number, bytes: number]>();
  const add = (path: string, calls: number, bytes: number) => {
    const [callsBefore, bytesBefore] = costs.get(path) ?? [0, 0];
    costs.set(path, [callsBefore + calls, bytesBefore + bytes]);
  };
  devTools.on('Network.requestWillBeSent', ({ requestId, request }) => {
    const { pathname } = new URL(request.url);
    // The page around the simulated phone has its own calls.
    if (pathname.startsWith('/api/')) paths.set(requestId, pathname);
  });
  devTools.on('Network.loadingFinished', ({ requestId, encodedDataLength }) => {
    const path = paths.get(requestId);
    if (path) add(path, 1, encodedDataLength);
  });
  devTools.on('Network.webSocketFrameReceived', ({ response }) =>
    add('news', 0, response.payloadData.length),
  );
  await devTools.send('Network.enable');
  await page.waitForTimeout(WATCHED_MS);
  await devTools.detach();

  const times = TEN_MINUTES_MS / WATCHED_MS;
  const rows = [...costs].map(([path, [calls, bytes]]) => ({
    path,
    calls: calls * times,
    bytes: bytes * times,
  }));
  const total = (figure: 'calls' | 'bytes') => rows.reduce((sum, row) => sum + row[figure], 0);
  return {
    calls: total('calls'),
    bytes: total('bytes'),
    costliest: rows.toSorted((a, b) => b.bytes - a.bytes),
  };
}
