import type { SessionUser } from '@/domain/session';

/**
 * Who may do what. The rules look alike but differ where users notice: an approved applicant may open
 * the driver's home before the account has its driver side, and a driver account that isn't active
 * still has a driver's photo.
 */

type Account = SessionUser | null | undefined;

const isActiveDriver = (user: Account) => user?.role === 'DRIVER' && user.status === 'ACTIVE';

/** Drives now: overlays, driver channel and driver notifications are for this account. */
export const isDriverCapable = (user: Account): boolean =>
  user?.capabilities?.driver === true || isActiveDriver(user);

/** May open the driver's home; otherwise the application screen is the place to be. */
export const driverHomeAllowed = (user: Account): boolean =>
  isDriverCapable(user) || user?.driverApplication?.approved === true;

export const isPassengerCapable = (user: Account): boolean =>
  user?.role === 'CLIENT' || user?.capabilities?.passenger === true;

/** Has a driver's record on the service, whatever its state. */
export const hasDriverProfile = (user: Account): boolean =>
  user?.capabilities?.driver === true || user?.role === 'DRIVER';

/** An account from before drivers and passengers shared one. */
export const isLegacyDriverOnly = (user: Account): boolean =>
  user?.role === 'DRIVER' && user.capabilities?.passenger !== true;

export const driverDestination = (user: Account) =>
  driverHomeAllowed(user) ? '/home' : '/application';

/** Where "/passenger" leads after the guide: the tabs, the sign-in or the mode screen. */
export function passengerDestination(user: Account) {
  if (!user) return '/passenger/login';
  return isPassengerCapable(user) ? '/passenger/(tabs)' : '/mode';
}
