import { useQueryClient } from '@tanstack/react-query';
import { useFocusEffect } from 'expo-router';
import { useCallback } from 'react';

import { read } from '@/core/api/read';
import { passengerKeys } from '@/core/data/keys';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import { useAuth } from '@/core/session/AuthProvider';
import { displayedNumber, identifiedRows } from '@/core/tools/rows';
import { useClientProfile } from '@/passenger/kit/passengerProfile';
import { useUnreadNotifications } from '@/passenger/kit/useUnreadNotifications';
import { useSavedRidePlaces } from '@/passenger/trayectos/places/useSavedRidePlaces';
import { useAccessWallet } from '@/passenger/wallet/useAccessWallet';

import { useFavoriteDrivers } from '../drivers/FavoriteDrivers';
import { useReferrals } from '../referrals/Referrals';
import { useReputation } from '../reputation/Reputation';

const SHOWN = [
  passengerKeys.profile,
  passengerKeys.accessWallet,
  passengerKeys.reputation,
  passengerKeys.referrals,
  passengerKeys.notifications,
  passengerKeys.savedPlaces,
  passengerKeys.favoriteDrivers,
  passengerKeys.completedTrips,
  passengerKeys.avatarDriver,
];

/**
 * Everything that the hub shows about the account. The balance is null while it is unknown. So are
 * the rides until they are loaded: "none" would alarm a passenger with a slow connection. Other
 * unknown counts are 0.
 */
export function useHub() {
  const { user } = useAuth();
  const cache = useQueryClient();
  const profile = useClientProfile();
  const wallet = useAccessWallet();
  const reputation = useReputation();
  const referrals = useReferrals();
  const notifications = useUnreadNotifications();
  const places = useSavedRidePlaces(user?.id);
  const drivers = useFavoriteDrivers();
  const trips = useScreenQuery({
    queryKey: [...passengerKeys.completedTrips, 'profile'],
    queryFn: () => read<{ total?: number } | null>('/client/trips?status=COMPLETED&limit=30'),
    retry: false,
  });

  // Show what the passenger has changed on another page.
  useFocusEffect(
    useCallback(() => {
      for (const queryKey of SHOWN) void cache.invalidateQueries({ queryKey });
    }, [cache]),
  );

  return {
    profile,
    person: profile.data ?? user,
    balance: displayedNumber(wallet.data?.wallet?.balanceUsd),
    reputation: reputation.data,
    freeRides: referrals.data ? (referrals.data.availableFreeRides ?? 0) : null,
    unread: notifications.unreadCount,
    placeCount: places.savedPlaces.length,
    driverCount: identifiedRows(drivers.data).length,
    tripCount: trips.data ? (trips.data.total ?? 0) : null,
  };
}

export type Hub = ReturnType<typeof useHub>;
