import { isPassengerCapable } from '@/core/session/accountRules';
import type { SessionUser } from '@/domain/session';

/** Where a visitor who knows the guide goes: the tabs, the sign-in, or the choice of mode. */
export function passengerDestination(user: SessionUser | null) {
  if (!user) return '/passenger/login';
  return isPassengerCapable(user) ? '/passenger/(tabs)' : '/mode';
}
