import { read } from '@/core/api/read';
import { passengerKeys } from '@/core/data/keys';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import { hasDriverProfile } from '@/core/session/accountRules';
import { useAuth } from '@/core/session/AuthProvider';
import type { DriverRecord } from '@/domain/drivers';
import type { ClientProfile } from '@/domain/passengers';

const ASKED_OFTEN = { staleTime: 15_000, retry: false } as const;

/** Who travels. The session only knows what was true at the sign-in, so it counts until the profile is there. */
export function usePassenger() {
  const { user } = useAuth();
  const userId = user?.id ?? '';
  const profile = useScreenQuery({
    ...ASKED_OFTEN,
    queryKey: passengerKeys.profile,
    queryFn: () => read<ClientProfile | null>('/client/profile'),
  });
  const driver = useScreenQuery({
    ...ASKED_OFTEN,
    queryKey: [...passengerKeys.avatarDriver, userId],
    queryFn: () => read<Partial<DriverRecord> | null>('/driver/me'),
    enabled: userId !== '' && hasDriverProfile(user),
  });
  const { name, avatarUrl } = profile.data ?? user ?? {};
  const record = driver.data;
  return {
    name,
    firstName: name?.trim().split(/\s+/)[0] || 'Usuario',
    avatarUrl: avatarUrl || record?.avatarUrl || record?.profilePhotoUrl || record?.user?.avatarUrl,
  };
}
