import { usePathname } from 'expo-router';
import { createContext, type ReactNode, useContext, useEffect, useMemo, useState } from 'react';
import { useStore } from 'zustand';

import {
  type ChannelEvent,
  createSignedInChannel,
  connectionStateOf,
} from '@/core/realtime/signedInChannel';
import { isDriverCapable } from '@/core/session/accountRules';
import { useAuth } from '@/core/session/AuthProvider';

import { isDriverPath } from './driverPaths';

const EVENTS = {
  'kelto:session:ready': 'SYNC',
  'kelto:passenger:assigned': 'PASSENGER_ASSIGNED',
  'kelto:journey:updated': 'JOURNEY_UPDATED',
  'fare:charge': 'FARE_UPDATED',
} as const;

export type DriverRealtimeEvent = ChannelEvent<(typeof EVENTS)[keyof typeof EVENTS]>;

export interface DriverRealtimeContext {
  connected: boolean;
  /** The last event. It is only a reason to load data again, and its content is never shown. */
  event: DriverRealtimeEvent | null;
  /** Grows with each new connection, since events before it may have been missed. */
  connectionEpoch: number;
  connectionState: 'LIVE' | 'RECONNECTING' | 'CONNECTING' | 'OFFLINE';
  resync(): void;
}

const Context = createContext<DriverRealtimeContext>({
  connected: false,
  event: null,
  connectionEpoch: 0,
  connectionState: 'OFFLINE',
  resync: () => {},
});

/** Live updates about the driver's unit. */
export const useKeltoDriverRealtime = () => useContext(Context);

interface Props {
  children: ReactNode;
  /** Keeps the channel closed even on the driver's screens. */
  isClosed?: boolean;
}

/** Keeps the driver's channel open on the driver's screens, if the user may drive. */
export function KeltoDriverRealtimeProvider({ children, isClosed = false }: Props) {
  const { user } = useAuth();
  const path = usePathname();
  const isWanted = !isClosed && isDriverCapable(user) && isDriverPath(path);
  const [channel] = useState(() => createSignedInChannel(EVENTS));
  const state = useStore(channel.store);
  // Open the channel again for each new user record, since it may belong to another account.
  useEffect(() => (isWanted ? channel.open() : undefined), [channel, isWanted, user]);

  const value = useMemo(() => {
    const { connected, event, connectionEpoch } = state;
    const connectionState = isWanted ? connectionStateOf(state) : 'OFFLINE';
    return { connected, event, connectionEpoch, connectionState, resync: channel.resync } as const;
  }, [channel, isWanted, state]);
  return <Context.Provider value={value}>{children}</Context.Provider>;
}
