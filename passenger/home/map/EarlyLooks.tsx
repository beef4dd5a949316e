import { useEffect, useRef, useState } from 'react';

/**
 * The pauses before the early requests. They grow towards the usual interval, so that no vehicle
 * stands still for long.
 */
const PAUSES_MS = [500, 600, 2000];

/**
 * Loads the vehicles sooner than usual after a map has opened. A vehicle only moves from its second
 * report on, so the town would otherwise seem to stand still.
 */
export function EarlyLooks({ look }: { look: () => void }) {
  const latest = useRef(look);
  latest.current = look;
  const [looks, setLooks] = useState(0);
  useEffect(() => {
    const pause = PAUSES_MS[looks];
    if (pause === undefined) return undefined;
    const timer = setTimeout(() => {
      latest.current();
      setLooks(looks + 1);
    }, pause);
    return () => clearTimeout(timer);
  }, [looks]);
  return null;
}
