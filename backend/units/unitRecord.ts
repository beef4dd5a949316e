import type { DriverUnit } from '@/domain/units';

import { iso } from '../clock';
import { findTrayecto } from '../town/trayectos';
import type { World } from '../world';
import { lastSeen } from './lastSeen';
import type { Unit } from './unit';
import { unitStatus } from './units';

/** A unit as its driver sees it. */
export function unitRecord(world: World, unit: Unit): DriverUnit {
  const { id, code, plate, type, capacity, hasAirConditioning, workday } = unit;
  const fix = world.fixes.get(unit.id);
  const seen = lastSeen(world, unit);
  const trayecto = findTrayecto(unit.routeId);
  const rides = world.acceptedRides(unit.id);
  const seated = rides.filter(({ status }) => status === 'PICKED_UP');
  const status = unitStatus(unit);
  return {
    id,
    code,
    plate,
    type,
    status,
    capacity,
    occupancy: seated.reduce((sum, ride) => sum + (ride.exclusive ? capacity : ride.partySize), 0),
    hasPassengers: rides.length > 0,
    hasAirConditioning,
    lat: fix?.lat ?? null,
    lng: fix?.lng ?? null,
    speed: fix?.speed ?? 0,
    heading: fix?.heading ?? 0,
    lastSeenAt: seen ? iso(seen.at) : null,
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
    // Only sent during a workday. The app then doesn't let the driver change to the passenger mode.
    ...(workday && {
      activeSession: {
        id: workday.id,
        status: workday.paused ? 'PAUSED' : 'ACTIVE',
        startedAt: iso(workday.startedAt),
      },
    }),
  };
}
