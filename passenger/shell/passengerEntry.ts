import { isPassengerCapable } from '@/core/session/accountRules';
import type { SessionUser } from '@/domain/session';

/** Where "/passenger" leads after the guide: the tabs, the sign-in or the mode screen. */
export function passengerDestination(user: SessionUser | null) {
  if (!user) return '/passenger/login';
  return isPassengerCapable(user) ? '/passenger/(tabs)' : '/mode';
}
