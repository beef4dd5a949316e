import type { DriverRecord } from '@/domain/drivers';
import type { SessionUser } from '@/domain/session';

/**
 * The driver's record as the home reads it. Anything may be missing, and the photo may have other
 * names than in `DriverRecord`.
 */
export type DriverProfile = Partial<Omit<DriverRecord, 'approved' | 'user'>> & {
  approved?: boolean;
  profilePhoto?: string | null;
  photoUrl?: string | null;
  user?: Partial<DriverRecord['user']> & { photoUrl?: string | null };
};

type Driver = DriverProfile | null | undefined;

export const unitsOf = (driver: Driver) => (Array.isArray(driver?.units) ? driver.units : []);

/** The units with which the driver may work. */
export const usableUnits = (driver: Driver) =>
  unitsOf(driver).filter(({ status }) => status !== 'PENDING' && status !== 'BLOCKED');

/** The name, e-mail and phone from the driver's record or, if there is none, from the session. */
export const driverAccount = (
  driver: Driver,
  user: SessionUser | null,
): Pick<SessionUser, 'name' | 'email' | 'phone'> => driver?.user ?? user ?? {};
