import { usePathname } from 'expo-router';
import { createContext, type ReactNode, useContext, useEffect, useMemo, useState } from 'react';
import { useStore } from 'zustand';

import {
  type ChannelEvent,
  createSignedInChannel,
  lineState,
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
  /** A reason to read again: nobody shows what it carries. */
  event: DriverRealtimeEvent | null;
  /** Grows with each connection: what happened before it may have been missed. */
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

/** Tells at once when something has changed for the driver's unit. */
export const useKeltoDriverRealtime = () => useContext(Context);

interface Props {
  children: ReactNode;
  /** Keeps the channel closed on the driver's screens, too. */
  isClosed?: boolean;
}

/** The driver's channel: open on the driver's screens, for who drives. */
export function KeltoDriverRealtimeProvider({ children, isClosed = false }: Props) {
  const { user } = useAuth();
  const path = usePathname();
  const isWanted = !isClosed && isDriverCapable(user) && isDriverPath(path);
  const [channel] = useState(() => createSignedInChannel(EVENTS));
  const state = useStore(channel.store);
  // The channel opens anew for each new record of the user, which may be of another account.
  useEffect(() => (isWanted ? channel.open() : undefined), [channel, isWanted, user]);

  const value = useMemo(() => {
    const { connected, event, connectionEpoch } = state;
    const connectionState = isWanted ? lineState(state) : 'OFFLINE';
    return { connected, event, connectionEpoch, connectionState, resync: channel.resync } as const;
  }, [channel, isWanted, state]);
  return <Context.Provider value={value}>{children}</Context.Provider>;
}
