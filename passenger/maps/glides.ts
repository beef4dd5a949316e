import type { Coordinates } from '@/domain/coordinates';

/** Animates positions. A single loop of display frames serves everything that moves on a map. */

const FRAME_MS = 50;

interface Glide {
  from: Coordinates;
  to: Coordinates;
  startedAt: number;
  durationMs: number;
  show: (position: Coordinates, isLast: boolean) => void;
}

const running = new Set<Glide>();
let frame = 0;
let lastStepAt = 0;

/**
 * Calls `show` at most every 50 ms, and always for the last position. Returns a function that stops
 * the glide.
 */
export function startGlide(
  from: Coordinates,
  to: Coordinates,
  durationMs: number,
  show: Glide['show'],
): () => void {
  const glide = { from, to, durationMs, show, startedAt: performance.now() };
  running.add(glide);
  if (frame === 0) {
    lastStepAt = 0;
    frame = requestAnimationFrame(step);
  }
  return () => {
    running.delete(glide);
    if (running.size > 0) return;
    cancelAnimationFrame(frame);
    frame = 0;
  };
}

function step(): void {
  const now = performance.now();
  if (now - lastStepAt >= FRAME_MS) {
    lastStepAt = now;
    for (const glide of Array.from(running)) {
      const elapsed = now - glide.startedAt;
      const isLast = elapsed >= glide.durationMs;
      if (isLast) running.delete(glide);
      glide.show(pointBetween(glide.from, glide.to, elapsed, glide.durationMs), isLast);
    }
  }
  frame = running.size > 0 ? requestAnimationFrame(step) : 0;
}

/** The position of something that moves evenly from one place to another. */
export function pointBetween(
  from: Coordinates,
  to: Coordinates,
  elapsedMs: number,
  durationMs: number,
): Coordinates {
  const share = durationMs > 0 ? Math.min(1, Math.max(0, elapsedMs / durationMs)) : 1;
  return {
    latitude: from.latitude + (to.latitude - from.latitude) * share,
    longitude: from.longitude + (to.longitude - from.longitude) * share,
  };
}
