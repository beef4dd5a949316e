import type { SessionUser } from '@/domain/session';

/**
 * What each account may do. The rules look alike, but users notice the differences: an approved
 * applicant may open the driver's home before the account can drive, and a driver account that
 * isn't active still has a driver's photo.
 */

type Account = SessionUser | null | undefined;

const isActiveDriver = (user: Account) => user?.role === 'DRIVER' && user.status === 'ACTIVE';

/** Can drive now, and so gets the driver's overlays, live updates and notifications. */
export const isDriverCapable = (user: Account): boolean =>
  user?.capabilities?.driver === true || isActiveDriver(user);

/** May open the driver's home. Other accounts get the application screen instead. */
export const driverHomeAllowed = (user: Account): boolean =>
  isDriverCapable(user) || user?.driverApplication?.approved === true;

export const isPassengerCapable = (user: Account): boolean =>
  user?.role === 'CLIENT' || user?.capabilities?.passenger === true;

/** Has a driver record at the service, in whatever state. */
export const hasDriverProfile = (user: Account): boolean =>
  user?.capabilities?.driver === true || user?.role === 'DRIVER';

/** An account from the time when drivers and passengers had separate ones. */
export const isLegacyDriverOnly = (user: Account): boolean =>
  user?.role === 'DRIVER' && user.capabilities?.passenger !== true;

export const driverDestination = (user: Account) =>
  driverHomeAllowed(user) ? '/home' : '/application';

/** Where "/passenger" leads after the guide: the tabs, the sign-in or the mode screen. */
export function passengerDestination(user: Account) {
  if (!user) return '/passenger/login';
  return isPassengerCapable(user) ? '/passenger/(tabs)' : '/mode';
}
