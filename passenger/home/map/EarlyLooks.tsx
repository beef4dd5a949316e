import { useEffect, useRef, useState } from 'react';

/** The pauses grow towards the usual one between two looks, so that no vehicle stands still for long. */
const PAUSES_MS = [500, 600, 2000];

/**
 * Stands among the vehicles of a new map. A vehicle moves from its second report on: the next ones come
 * sooner than usual, or the town would seem to stand still.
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
