import { read } from '@/core/api/read';
import { passengerKeys } from '@/core/data/keys';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import { hasDriverProfile } from '@/core/session/accountRules';
import { useAuth } from '@/core/session/AuthProvider';
import type { DriverRecord } from '@/domain/drivers';
import type { ClientProfile } from '@/domain/passengers';

type Patience = { staleTime?: number; retry?: false };
type Driver = Partial<DriverRecord> | null;

/** The passenger's profile. All screens that show it share one answer. */
export const useClientProfile = (patience: Patience = {}) =>
  useScreenQuery({
    ...patience,
    queryKey: passengerKeys.profile,
    queryFn: () => read<ClientProfile | null>('/client/profile'),
  });

/**
 * The driver's record of a user who is both a passenger and a driver. It has a photo of its own.
 */
export function useDriverSide(patience: Patience = {}) {
  const { user } = useAuth();
  const userId = user?.id ?? '';
  return useScreenQuery({
    ...patience,
    retry: false,
    queryKey: [...passengerKeys.avatarDriver, userId],
    queryFn: () => read<Driver>('/driver/me'),
    enabled: userId !== '' && hasDriverProfile(user),
  });
}

export const driverPhotoOf = (driver: Driver | undefined) =>
  driver?.avatarUrl || driver?.profilePhotoUrl || driver?.user?.avatarUrl || null;
