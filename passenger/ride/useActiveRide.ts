import { useQuery } from '@tanstack/react-query';

import { read } from '@/core/api/read';
import { passengerKeys } from '@/core/data/keys';
import type { RideRequest } from '@/domain/rides';

/**
 * The passenger's active ride, polled once for everything that shows it. The polling continues
 * behind other screens, so that the planner notices a new ride there, too.
 * `PassengerPickupTrackingBridge` polls by itself.
 */
export const useActiveRide = () =>
  useQuery({
    queryKey: passengerKeys.activeRide,
    queryFn: () => read<RideRequest | null>('/client/ride-requests/active'),
    retry: false,
    staleTime: 1500,
    refetchInterval: 5000,
  });
