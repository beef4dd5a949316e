import { useQuery } from '@tanstack/react-query';
import { useEffect, useRef, useSyncExternalStore } from 'react';

import { read } from '@/core/api/read';
import { passengerKeys } from '@/core/data/keys';
import {
  startPassengerPickupTracking,
  stopPassengerPickupTracking,
} from '@/core/location/pickupTracking';
import { isPassengerCapable } from '@/core/session/accountRules';
import { useAuth } from '@/core/session/AuthProvider';
import { appState } from '@/device/app-state';
import type { RideRequest } from '@/domain/rides';

import { isPassengerAwaitingPickup } from './awaitingPickup';

const EVERY_MS = 10_000;

/**
 * Shares the passenger's position with Kelto from the match until they board, under every
 * passenger screen. It relies only on fresh answers: a failed poll, or an app in the background,
 * changes nothing.
 */
export function PassengerPickupTrackingBridge() {
  const { user, loading } = useAuth();
  const passenger = String(user?.id || user?.email || '');
  const isWanted = !loading && passenger !== '' && isPassengerCapable(user);
  const isAway = useSyncExternalStore(appState.subscribe, appState.current) === 'background';

  const { data: ride, isSuccess } = useQuery({
    queryKey: [...passengerKeys.pickupTracking, passenger],
    queryFn: () => read<RideRequest | null>('/client/ride-requests/active', { retry: false }),
    enabled: isWanted,
    retry: false,
    staleTime: 2000,
    refetchInterval: EVERY_MS,
    refetchOnMount: 'always',
    refetchOnWindowFocus: 'always',
    refetchOnReconnect: 'always',
  });
  const awaitedRide = ride && isPassengerAwaitingPickup(ride) ? String(ride.id) : '';
  const isUndecided = loading || (isWanted && (isAway || !isSuccess));
  const target = isWanted ? awaitedRide : '';
  const stage = `${ride?.status} ${ride?.ridePhase}`;

  // Run these one after the other, so that a stop can't overtake an earlier start. Each new stage
  // and each return to the app starts the updates again, since the system may have ended them.
  const last = useRef<Promise<unknown>>(Promise.resolve());
  useEffect(() => {
    if (isUndecided) return;
    const followRide = async () => {
      if (target) await startPassengerPickupTracking(target);
      else await stopPassengerPickupTracking();
    };
    last.current = last.current.then(followRide).catch(() => undefined);
  }, [isUndecided, target, stage]);

  return null;
}
