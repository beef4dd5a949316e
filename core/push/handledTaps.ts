import { useEffect, useState } from 'react';

import { HANDLED_TAPS_KEY } from '@/core/storage/keys';
import { plainStore } from '@/device/plain-store';

const REMEMBERED = 50;

export interface HandledTaps {
  has(key: string): boolean;
  add(key: string): void;
}

/**
 * The notifications whose tap has been handled, or null until they are loaded. They are stored on
 * the device, because the system reports the last tap again to the next run of the app.
 */
export function useHandledTaps(): HandledTaps | null {
  const [taps, setTaps] = useState<HandledTaps | null>(null);
  useEffect(() => {
    let isCurrent = true;
    void load().then((keys) => isCurrent && setTaps(handledTaps(keys)));
    return () => {
      isCurrent = false;
    };
  }, []);
  return taps;
}

function handledTaps(keys: string[]): HandledTaps {
  return {
    has: (key) => keys.includes(key),
    add(key) {
      keys = [key, ...keys].slice(0, REMEMBERED);
      plainStore.setItem(HANDLED_TAPS_KEY, JSON.stringify(keys)).catch(() => undefined);
    },
  };
}

async function load(): Promise<string[]> {
  try {
    const keys: unknown = JSON.parse((await plainStore.getItem(HANDLED_TAPS_KEY)) ?? '[]');
    return Array.isArray(keys) ? keys : [];
  } catch {
    return [];
  }
}
