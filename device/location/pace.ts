import { metersBetween } from '@/domain/coordinates';

import type { Fix } from './types';

export interface Pace {
  intervalMs: number;
  distanceMeters: number;
}

/**
 * Passes on fixes as a phone does: not too soon after the last one, and not too close to it. A fix
 * that comes too soon follows when the interval is over, unless a newer one has come.
 */
export function paced(
  { intervalMs, distanceMeters }: Pace,
  last: { read(): Fix | null; write(fix: Fix): void },
  deliver: (fix: Fix) => unknown,
) {
  let waiting: ReturnType<typeof setTimeout> | undefined;

  function offer(fix: Fix): unknown {
    clearTimeout(waiting);
    const former = last.read();
    if (former) {
      if (metersBetween(former, fix) < distanceMeters) return undefined;
      const waitMs = former.timestamp + intervalMs - fix.timestamp;
      if (waitMs > 0) {
        waiting = setTimeout(() => offer({ ...fix, timestamp: fix.timestamp + waitMs }), waitMs);
        return undefined;
      }
    }
    last.write(fix);
    return deliver(fix);
  }

  return { offer, stop: () => clearTimeout(waiting) };
}
