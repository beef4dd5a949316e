import { read } from '@/core/api/read';
import { passengerKeys } from '@/core/data/keys';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import { hasDriverProfile } from '@/core/session/accountRules';
import { useAuth } from '@/core/session/AuthProvider';
import type { DriverRecord } from '@/domain/drivers';
import type { ClientProfile } from '@/domain/passengers';

type Patience = { staleTime?: number; retry?: false };
type Driver = Partial<DriverRecord> | null;

/** One answer for all screens that show the passenger. */
export const useClientProfile = (patience: Patience = {}) =>
  useScreenQuery({
    ...patience,
    queryKey: passengerKeys.profile,
    queryFn: () => read<ClientProfile | null>('/client/profile'),
  });

/** The driver's record of an account with both sides, which has a photo of its own. */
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
