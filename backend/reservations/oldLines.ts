import { directionOfRide, dropoffPoint } from '../rides/ride';
import type { Ride } from '../rides/ride';
import { cancelRide, completeRide, tellLater } from '../rides/rides';
import { tripOnLine } from '../town/onLine';
import { findTrayecto } from '../town/trayectos';
import { stopUnit } from '../units/units';
import type { World } from '../world';
import { cancelOpen } from './booking';
import { raiseNews } from './hours';
import type { Reservation } from './reservation';

/**
 * How far from the changed line a place may be. The navigation leads drivers to places beside the
 * line, too. A passenger's door may have been far from it before.
 */
const MOST_METERS = { onLine: 500, door: 2500 };

/**
 * Called after each start, since an update may have removed trayectos, or changed their streets.
 * Nobody could drive these passengers, or end their rides. Those who have reserved would learn it
 * only when they want to leave.
 */
export function leaveOldLines(world: World): void {
  for (const ride of world.rides.all()) {
    if (ride.endedAt === null && !directionOfRide(ride)) endRide(world, ride);
  }
  const cancelled = unserved(world.openReservations());
  cancelOpen(world, cancelled);
  for (const passengerId of new Set(cancelled.map((each) => each.passengerId))) {
    const [first, ...others] = cancelled
      .filter((each) => each.passengerId === passengerId)
      .sort((a, b) => a.scheduledAt - b.scheduledAt);
    const more = others.length > 0 ? ` y ${others.length} más` : '';
    const message = `Cancelamos esta reserva${more} porque cambió el trayecto. Puedes reservar de nuevo.`;
    if (first) raiseNews(world, first, message);
  }
  // These drivers would wait for requests that never come.
  for (const unit of world.units.all()) {
    if (unit.workday && !findTrayecto(unit.routeId)) stopUnit(world, unit);
  }
}

function endRide(world: World, ride: Ride): void {
  const unit = world.units.get(ride.unitId);
  if (ride.status === 'PICKED_UP') completeRide(world, ride);
  else {
    const endReason = 'Este trayecto ya no existe.';
    world.rides.update(ride, { endReason });
    cancelRide(world, ride, `${endReason} Puedes solicitar otro Kelto.`);
  }
  if (unit) tellLater(world, unit, ride);
}

/** Looks at each series only once, because a full town has thousands of reservations. */
function unserved(reservations: readonly Reservation[]): Reservation[] {
  const known = new Map<string, boolean>();
  return reservations.filter(({ id, seriesId, wishes }) => {
    const key = seriesId ?? id;
    if (!known.has(key)) known.set(key, leadsThere(wishes));
    return !known.get(key);
  });
}

/** Whether the trayecto still leads from the meeting point to the drop-off. */
export function leadsThere(wishes: Reservation['wishes']): boolean {
  const { meetingPoint, corridorDropoff, pickupMode } = wishes;
  const line = directionOfRide(wishes)?.line;
  const end = dropoffPoint(wishes) ?? line?.at(-1);
  const trip = line && end && tripOnLine(line, meetingPoint, end);
  if (!trip) return false;
  const { onLine, door } = MOST_METERS;
  return (
    trip.pickup.offMeters <= (pickupMode === 'WALK_TO_PICKUP' ? onLine : door) &&
    trip.dropoff.offMeters <= (end === corridorDropoff ? onLine : door)
  );
}
