import { useEffect, useRef, useState } from 'react';
import { useStore } from 'zustand';

import { createSignedInChannel } from '@/core/realtime/signedInChannel';

/** Tells the signed-in passenger's screen that a shared ride has changed. No screen uses this. */
export function useSharedRideRealtime(onUpdate: (payload: object) => void) {
  const [channel] = useState(() => createSignedInChannel({ 'shared-ride:updated': 'UPDATED' }));
  const latest = useRef(onUpdate);
  latest.current = onUpdate;

  useEffect(() => {
    const stop = channel.store.subscribe(({ event }, before) => {
      if (event && event !== before.event) latest.current(event.payload);
    });
    const close = channel.open();
    return () => {
      stop();
      close();
    };
  }, [channel]);

  const { connected, event } = useStore(channel.store);
  return { connected, lastEvent: event?.payload ?? null };
}
