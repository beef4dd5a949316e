import { obstacleFor } from '../journeys/obstacle';
import { hasFreeRide, mustStayFree } from '../referrals/referrals';
import { notNow } from '../refusal';
import { awaitChosen, openToOthers } from '../rides/aim';
import { createRide } from '../rides/rides';
import type { World } from '../world';
import { ABSENCES } from './absences';
import type { Absence } from './absences';
import { canActivate } from './attendance';
import type { Reservation } from './reservation';

/** The passenger begins the live ride, for the driver who took the reservation. */
export function activateReservation(
  world: World,
  reservation: Reservation,
  wasShownFree?: boolean,
): void {
  if (reservation.state === 'ACTIVATED') return;
  if (!canActivate(world, reservation)) {
    throw notNow('Podrás activar el viaje 15 minutos antes de la hora.');
  }
  const { wishes, passengerId, quoteId, unitId, fallbackAllowed } = reservation;
  const absence = absenceOf(world, reservation);
  if (absence && !fallbackAllowed) {
    throw notNow(
      `${ABSENCES[absence]} Inténtalo en unos minutos, o cancela la reserva y pide otro Kelto.`,
    );
  }
  const isFree = hasFreeRide(world, passengerId, reservation.isFree);
  mustStayFree(isFree, wasShownFree);
  const ride = createRide(
    world,
    passengerId,
    {
      ...wishes,
      paymentMethod: 'KELTO_BALANCE',
      aimedUnitId: absence ? null : unitId,
      quoteId: `${quoteId}-${reservation.occurrenceNumber}`,
    },
    isFree,
  );
  const activatedAt = world.clock.now();
  world.reservations.update(reservation, { state: 'ACTIVATED', rideId: ride.id, activatedAt });
  if (absence) openToOthers(world, reservation, absence);
  else awaitChosen(world, ride);
}

function absenceOf(world: World, reservation: Reservation): Absence | null {
  const { unitId, driverId, refusedBy, fallbackAllowed, wishes } = reservation;
  // The town's own drivers come from anywhere.
  if (world.vehicles.has(unitId ?? '')) return null;
  // Without a substitute the passenger may ask once more.
  if (fallbackAllowed && refusedBy === driverId) return 'REFUSED';
  return obstacleFor(world, world.units.get(unitId), wishes);
}
