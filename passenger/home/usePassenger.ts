import { useAuth } from '@/core/session/AuthProvider';
import { driverPhotoOf, useClientProfile, useDriverSide } from '@/passenger/kit/passengerProfile';

const ASKED_OFTEN = { staleTime: 15_000, retry: false } as const;

/**
 * The passenger's name and picture. The session only has those from the sign-in, so they are used
 * until the profile has loaded.
 */
export function usePassenger() {
  const { user } = useAuth();
  const profile = useClientProfile(ASKED_OFTEN);
  const driver = useDriverSide(ASKED_OFTEN);
  const { name, avatarUrl } = profile.data ?? user ?? {};
  return {
    name,
    firstName: name?.trim().split(/\s+/)[0] || 'Usuario',
    avatarUrl: avatarUrl || driverPhotoOf(driver.data),
  };
}
