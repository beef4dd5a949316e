import { usePathname } from 'expo-router';
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';

import { useAuth } from '@/core/session/AuthProvider';
import { useClearOnReconnect } from '@/core/tools/useClearOnReconnect';
import { useOpenOperation } from '@/core/tools/useOpenOperation';

import { useKeltoDriverRealtime } from '../realtime/KeltoDriverRealtimeProvider';
import { createBundleOffer } from './bundleOffer';
import { isOperationPath, useChannelNews, usePolling } from './useLiveReload';

const WITH_CHANNEL_MS = 20_000;
const WITHOUT_CHANNEL_MS = 5000;

/** This is paused on the operation screen, which shows groups itself. */
export function useBundleOffer() {
  const { user } = useAuth();
  const { connected } = useKeltoDriverRealtime();
  const isWatching = !isOperationPath(usePathname());
  const openOperation = useOpenOperation();
  const [offer] = useState(() => createBundleOffer(user?.id, openOperation));

  useEffect(() => (isWatching ? offer.rest : undefined), [offer, isWatching]);
  const periodMs = connected ? WITH_CHANNEL_MS : WITHOUT_CHANNEL_MS;
  usePolling(offer.reload, isWatching ? periodMs : null);
  useChannelNews(() => isWatching && offer.reload());
  const state = useStore(offer.store);
  const { message } = state;
  useClearOnReconnect(message, () => offer.store.setState({ message: '' }));
  return { ...state, ...offer };
}
