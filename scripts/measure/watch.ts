import type { Page } from 'playwright-core';

/** A cheap phone is about this many times slower than a desktop computer. */
export const SLOWED = 4;

export interface Smoothness {
  /** Frames per second. */
  frames: number;
  /** The longest time for which the page couldn't react to a touch. */
  longestTaskMs: number;
}

export async function slowDown(page: Page): Promise<void> {
  const devTools = await page.context().newCDPSession(page);
  await devTools.send('Emulation.setCPUThrottlingRate', { rate: SLOWED });
}

/** How smoothly a cheap phone would show what happens in the page now. */
export async function watchSlowed(page: Page, durationMs: number): Promise<Smoothness> {
  await slowDown(page);
  return page.evaluate(watch, durationMs);
}

/** Runs in the page. */
async function watch(durationMs: number): Promise<Smoothness> {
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
