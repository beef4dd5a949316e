import { useEffect, useEffectEvent, useState } from 'react';
import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';

import {
  type ChannelEvent,
  createSignedInChannel,
  lineState,
} from '@/core/realtime/signedInChannel';

const EVENTS = {
  'kelto:session:ready': 'SYNC',
  'kelto:ride:matched': 'MATCHED',
  'kelto:ride:updated': 'UPDATED',
  'kelto:driver:location': 'DRIVER_LOCATION',
} as const;

export type RideRealtimeEvent = ChannelEvent<(typeof EVENTS)[keyof typeof EVENTS]>;

export interface RideRealtimeState {
  connected: boolean;
  /** Grows with each connection: what happened before it may have been missed. */
  connectionEpoch: number;
  connectionState: 'LIVE' | 'RECONNECTING' | 'CONNECTING';
}

/** The passenger's line to the service, for who lives outside the components. */
export const createRideChannel = () => createSignedInChannel(EVENTS);

/**
 * The same line, open as long as its screen exists. Each event reaches `onEvent`, also when two come in
 * one moment; none draws the screen anew, since the vehicle's place comes every few seconds.
 */
export function useKeltoRideRealtime(
  onEvent: (event: RideRealtimeEvent) => void,
): RideRealtimeState {
  const [channel] = useState(createRideChannel);
  const take = useEffectEvent(onEvent);

  useEffect(() => {
    const stop = channel.store.subscribe(({ event }, before) => {
      if (event && event !== before.event) take(event);
    });
    const close = channel.open();
    return () => {
      stop();
      close();
    };
  }, [channel]);

  return useStore(
    channel.store,
    useShallow((state) => ({
      connected: state.connected,
      connectionEpoch: state.connectionEpoch,
      connectionState: lineState(state),
    })),
  );
}
