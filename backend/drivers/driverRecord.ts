import type { DriverRecord } from '@/domain/drivers';

import type { Account } from '../accounts/account';
import { iso } from '../clock';
import { pictureUrl } from '../pictures/pictures';
import { unitRecord } from '../units/unitRecord';
import type { World } from '../world';
import type { Driver } from './driver';

export function driverRecord(
  world: World,
  account: Account,
  driver: Driver,
  origin: string,
): DriverRecord {
  // Use only the driver's photo, not the passenger's: passengers look for the face that they were
  // shown.
  const avatarUrl = pictureUrl(origin, driver.picture);
  const { name, email, phone } = account;
  const { city, address, documentId, emergencyPhone, requestedRouteId } = driver;
  return {
    approved: true,
    user: {
      name,
      email,
      phone,
      avatarUrl,
      profilePhotoUrl: avatarUrl,
      clientProfile: { avatarUrl },
    },
    units: world.unitsOfDriver(account.id).map((unit) => unitRecord(world, unit)),
    city,
    address,
    documentId,
    emergencyPhone,
    requestedRouteId,
    avatarUrl,
    profilePhotoUrl: avatarUrl,
    updatedAt: iso(driver.updatedAt),
  };
}
