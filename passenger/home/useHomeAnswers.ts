import { keepPreviousData } from '@tanstack/react-query';
import { useIsFocused } from 'expo-router';

import { read } from '@/core/api/read';
import { passengerKeys } from '@/core/data/keys';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import { useAuth } from '@/core/session/AuthProvider';
import { type Coordinates, pointQuery } from '@/domain/coordinates';
import type { HomeBanner } from '@/domain/messages';
import type { FavoriteDriver } from '@/domain/passengers';
import { useDemoSession } from '@/passenger/demo/useDemoSession';
import type { ApproachAnswer, NearbyFlows } from '@/passenger/maps/answers';
import { normalizeActiveKeltoRequest } from '@/passenger/ride/activeRide';
import { useActiveRide } from '@/passenger/ride/useActiveRide';

import { useDemo } from './demo/useDemo';
import type { RouteChoices } from './state/shownRoute';
import { rideDirection } from './state/walk';

const ASKED_ONCE = { retry: false } as const;

interface Asker {
  position: Coordinates;
  /** The place about which the service is asked. It changes less often than `position`. */
  queryPoint: Coordinates;
  isLocated: boolean;
  choices: RouteChoices;
}

/** What the home loads about vehicles and the ride, and its banners. */
export function useHomeAnswers({ position, queryPoint, isLocated, choices }: Asker) {
  const { latitude, longitude } = queryPoint;
  const userId = useAuth().user?.id ?? '';
  const session = useDemoSession(userId);
  const isFocused = useIsFocused();
  const place = [latitude.toFixed(4), longitude.toFixed(4)];
  const here = pointQuery(queryPoint);

  const ride = useActiveRide();

  const activeRide = normalizeActiveKeltoRequest(ride.data);
  const direction = rideDirection(activeRide) ?? choices.direction;

  const banners = useScreenQuery({
    ...ASKED_ONCE,
    queryKey: [...passengerKeys.home, ...place],
    queryFn: () => read<{ banners?: HomeBanner[] } | null>(`/client/home?${here}`),
    staleTime: 15_000,
    refetchInterval: ({ state }) => (state.status === 'error' ? false : 30_000),
    placeholderData: keepPreviousData,
  });

  const favorites = useScreenQuery({
    ...ASKED_ONCE,
    queryKey: passengerKeys.favoriteDrivers,
    queryFn: () => read<FavoriteDriver[] | null>('/client/favorite-drivers'),
    staleTime: 15_000,
    refetchInterval: 30_000,
  });

  const flows = useScreenQuery({
    ...ASKED_ONCE,
    queryKey: ['kelto', 'active-flows', ...place],
    queryFn: () => read<NearbyFlows | null>(`/client/kelto/flows?${here}`),
    staleTime: 2500,
    refetchInterval: 5000,
    // Keep the vehicles on the map while the passenger walks on.
    placeholderData: keepPreviousData,
  });

  const asked = direction
    ? `&routeId=${encodeURIComponent(direction.routeId)}&targetZoneId=${encodeURIComponent(direction.targetZoneId)}`
    : '';
  const samePlace = ['kelto', 'approach', ...place, session !== null];
  const approach = useScreenQuery({
    ...ASKED_ONCE,
    // During a ride, the answer is about its meeting point.
    queryKey: [
      ...samePlace,
      direction?.routeId ?? null,
      direction?.targetZoneId ?? null,
      activeRide?.id ?? null,
    ],
    queryFn: () =>
      read<ApproachAnswer | null>(
        `/client/kelto/approach?${here}&directions=1&directionalAccess=1${asked}`,
      ),
    enabled: isLocated,
    staleTime: 8000,
    refetchInterval: 12_000,
    // If only the direction has changed, keep showing the trayecto until the new answer arrives.
    placeholderData: (former: ApproachAnswer | null | undefined, query) =>
      samePlace.every((part, index) => part === query?.queryKey[index]) ? former : undefined,
  });

  const { demo, refreshDemo } = useDemo(session, {
    userId,
    position,
    queryPoint,
    isLocated,
    isOpen: isFocused && !activeRide,
    choices,
  });

  return {
    demo,
    ride,
    banners,
    favorites,
    flows,
    approach,
    refreshAvailability() {
      refreshDemo();
      void flows.refetch({ cancelRefetch: false });
      if (isLocated) void approach.refetch({ cancelRefetch: false });
    },
  };
}
