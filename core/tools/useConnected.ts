import { useEffect, useState } from 'react';

import { reachability } from '@/device/reachability';
import type { Reachable } from '@/device/reachability/types';

/** False only when the phone says that it has no connection; null while it has not said anything. */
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
