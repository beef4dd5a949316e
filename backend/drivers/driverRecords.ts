import type { Account } from '../accounts/account';
import { pictureUrl } from '../pictures/pictures';
import { findTrayecto } from '../town/trayectos';
import { ridesAboard } from '../world/rides';
import { unitsOf, unitStatus } from '../world/units';
import type { Unit } from '../world/units';
import type { World } from '../world/world';
import type { Driver } from './driver';

export function driverRecord(world: World, account: Account, driver: Driver, origin: string) {
  // The driver's own photo alone: passengers look for the face that they were shown.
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
    units: unitsOf(world, account.id).map((unit) => unitRecord(world, unit)),
    city,
    address,
    documentId,
    emergencyPhone,
    requestedRouteId,
    avatarUrl,
    profilePhotoUrl: avatarUrl,
    updatedAt: new Date(driver.updatedAt).toISOString(),
  };
}

export function unitRecord(world: World, unit: Unit) {
  const { id, code, plate, type, capacity, hasAirConditioning, fix, workday } = unit;
  const trayecto = findTrayecto(unit.routeId);
  const seated = ridesAboard(world, unit).filter(({ status }) => status === 'PICKED_UP');
  const status = unitStatus(unit);
  return {
    id,
    code,
    plate,
    type,
    status,
    capacity,
    occupancy: seated.reduce((sum, ride) => sum + ride.partySize, 0),
    hasAirConditioning,
    lat: fix?.lat ?? null,
    lng: fix?.lng ?? null,
    speed: fix?.speed ?? 0,
    heading: fix?.heading ?? 0,
    lastSeenAt: fix && new Date(fix.at).toISOString(),
    routeId: trayecto?.id ?? '',
    routeCode: trayecto?.code ?? '',
    route: trayecto
      ? {
          id: trayecto.id,
          code: trayecto.code,
          name: trayecto.name,
          origin: trayecto.origin,
          destination: trayecto.destination,
          polyline: trayecto.polyline,
          color: trayecto.color,
        }
      : null,
    // Its mere presence keeps the driver from changing to the passenger mode.
    ...(workday && {
      activeSession: {
        id: workday.id,
        status,
        startedAt: new Date(workday.startedAt).toISOString(),
      },
    }),
  };
}
