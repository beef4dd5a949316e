import { useEffect, useState } from 'react';

import { reachability } from '@/device/reachability';
import type { Reachable } from '@/device/reachability/types';

/** False only if the phone reports no connection. Null until it has reported anything. */
export function useConnected(): Reachable {
  const [connected, setConnected] = useState<Reachable>(null);
  useEffect(() => {
    let mounted = true;
    const unsubscribe = reachability.subscribe(setConnected);
    reachability.current().then(
      (now) => mounted && setConnected(now),
      () => undefined,
    );
    return () => {
      mounted = false;
      unsubscribe();
    };
  }, []);
  return connected;
}
