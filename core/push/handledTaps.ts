import { useEffect, useState } from 'react';

import { HANDLED_TAPS_KEY } from '@/core/storage/keys';
import { plainStore } from '@/device/plain-store';

const REMEMBERED = 50;

export interface HandledTaps {
  has(id: string): boolean;
  add(id: string): void;
}

/**
 * The notifications whose tap was answered; null until the device has told. They are kept there, since
 * the system hands the last tap to the next run of the app again.
 */
export function useHandledTaps(): HandledTaps | null {
  const [taps, setTaps] = useState<HandledTaps | null>(null);
  useEffect(() => {
    let isCurrent = true;
    void load().then((ids) => isCurrent && setTaps(handledTaps(ids)));
    return () => {
      isCurrent = false;
    };
  }, []);
  return taps;
}

function handledTaps(ids: string[]): HandledTaps {
  return {
    has: (id) => ids.includes(id),
    add(id) {
      ids = [id, ...ids].slice(0, REMEMBERED);
      plainStore.setItem(HANDLED_TAPS_KEY, JSON.stringify(ids)).catch(() => undefined);
    },
  };
}

async function load(): Promise<string[]> {
  try {
    const ids: unknown = JSON.parse((await plainStore.getItem(HANDLED_TAPS_KEY)) ?? '[]');
    return Array.isArray(ids) ? ids : [];
  } catch {
    return [];
  }
}
