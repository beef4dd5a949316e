import { useEffect, useState } from 'react';

import { location } from '@/device/location';
import type { Coordinates } from '@/domain/coordinates';

const WATCH = { accuracy: 'high', intervalMs: 5000, distanceMeters: 5 } as const;

/** The user's position, for maps that don't draw it themselves. Never asks for the permission. */
export function useOwnPlace(isShown: boolean): Coordinates | null {
  const [place, setPlace] = useState<Coordinates | null>(null);

  useEffect(() => {
    if (!isShown) return undefined;
    let isGone = false;
    let stop = () => {};
    async function watch() {
      if (!(await location.foregroundPermission()).granted || isGone) return;
      stop = await location.watch(WATCH, ({ latitude, longitude }) =>
        setPlace({ latitude, longitude }),
      );
      if (isGone) stop();
    }
    // Without a position the map shows the rest.
    watch().catch(() => undefined);
    return () => {
      isGone = true;
      stop();
    };
  }, [isShown]);

  return isShown ? place : null;
}
