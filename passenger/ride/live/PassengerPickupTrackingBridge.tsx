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
 * Lets the driver see where the passenger is, exactly as long as they are on the way to them, and under every
 * passenger screen. It decides on fresh answers alone: a poll that fails, or an app that is away, changes
 * nothing.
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

  // One after the other: a stop must not overtake the start that was asked for before it. Each stage and
  // each return to the app ask again, since the system may have ended the updates meanwhile.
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
