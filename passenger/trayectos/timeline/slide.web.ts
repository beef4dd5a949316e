import type { Animated } from 'react-native';

import { startGlide } from '@/passenger/maps/glides';

/** The least move that can be seen, in pixels. */
const STEP = 0.5;

/**
 * Browsers render the marker again for each place, which at every frame would keep a slow phone busy
 * all the time. So leave out the moves that nobody would see. A CSS transition would be slower: the
 * map asks for every frame, and at each one, the browser would calculate the markers' styles again.
 */
export function slide(x: Animated.Value, left: number, durationMs: number): () => void {
  let shown = left;
  x.stopAnimation((now) => {
    shown = now;
  });
  const at = (longitude: number) => ({ latitude: 0, longitude });
  return startGlide(at(shown), at(left), durationMs, ({ longitude: next }, isLast) => {
    if (!isLast && Math.abs(next - shown) < STEP) return;
    shown = next;
    x.setValue(next);
  });
}
