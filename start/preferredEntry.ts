import { driverDestination, isPassengerCapable } from '@/core/session/accountRules';
import type { PreferredMode } from '@/core/session/preferredMode';
import type { SessionUser } from '@/domain/session';

/** The first screen for this device's choice of mode and this account. */
export function resolvePreferredEntry(mode: PreferredMode | null, user: SessionUser | null) {
  if (!mode) return '/mode';
  if (!user) return mode === 'driver' ? '/login' : '/passenger/login';
  if (mode === 'passenger') return isPassengerCapable(user) ? '/passenger' : '/mode';
  return driverDestination(user);
}
