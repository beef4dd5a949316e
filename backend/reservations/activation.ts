import { clockTime, theTime, venezuelaClock } from '@/domain/venezuelaTime';

import { obstacleForPromised } from '../journeys/obstacle';
import { isBusyAtStop } from '../journeys/stopsNear';
import { hasFreeRide, mustStayFree } from '../referrals/referrals';
import { notNow } from '../refusal';
import { awaitChosen, canStillCome, giveUpAim, OFFER_MS, whyUnanswered } from '../rides/aim';
import type { Ride } from '../rides/ride';
import { createRide } from '../rides/rides';
import type { World } from '../world';
import { ABSENCES, isObstacle } from './absences';
import type { Obstacle } from './absences';
import { canActivate, LONGEST_WAIT_MS, obstacleToBegin, unitFor } from './attendance';
import { companionsOf } from './commitment';
import { awaitDriver, endText, raiseNews, releaseText } from './hours';
import { takesOthers } from './reservation';
import type { Reservation } from './reservation';

/** For a passenger whose search waits for the only driver whom they accept. */
const ASK_OTHER = 'Si no quieres esperar, cancela el viaje y pide otro Kelto.';

/** The passenger begins a reserved ride. The driver who accepted the reservation is asked first. */
export function activateReservation(
  world: World,
  reservation: Reservation,
  wasShownFree?: boolean,
): void {
  if (reservation.state === 'ACTIVATED') return;
  if (!canActivate(world, reservation)) {
    throw notNow(whyNotYet(world, reservation));
  }
  const why = obstacleToBegin(world, reservation);
  if (why) {
    awaitDriver(world, reservation, why);
    throw notNow(
      `${ABSENCES[why]} Inténtalo en unos minutos, o cancela la reserva y pide otro Kelto.`,
    );
  }
  const { wishes, passengerId, driverId, quoteId, refusedBy, scheduledAt } = reservation;
  const unit = unitFor(world, reservation);
  const obstacle = obstacleForPromised(world, unit, wishes);
  const waitsUntil = scheduledAt + LONGEST_WAIT_MS;
  const isOnlyDriver = !takesOthers(reservation);
  // A driver who is at a stop sees the request only after leaving it. One who picks up another
  // reserved passenger, or already drives on with them, can't answer until later, either.
  const mayBeBusy =
    (unit !== undefined && isBusyAtStop(world, unit)) ||
    (driverId !== null && companionsOf(world, reservation, driverId).length > 0);
  const isAwaited = isOnlyDriver && !refusedBy && (obstacle !== null || mayBeBusy);
  const isFree = hasFreeRide(world, passengerId, reservation.isFree);
  mustStayFree(isFree, wasShownFree);
  const ride = createRide(
    world,
    passengerId,
    {
      ...wishes,
      paymentMethod: 'KELTO_BALANCE',
      exchangeRate: world.exchangeRate,
      agreedAt: scheduledAt,
      aimedUnitId: unit?.id ?? null,
      quoteId: `${quoteId}-${reservation.occurrenceNumber}`,
    },
    isFree,
    isOnlyDriver && !isAwaited ? undefined : waitsUntil,
  );
  world.reservations.update(reservation, {
    state: 'ACTIVATED',
    rideId: ride.id,
    activatedAt: world.clock.now(),
    unitId: unit?.id ?? null,
    awaitsDriver: false,
  });
  // A driver who has refused is only asked like any other, unless the passenger accepts nobody
  // else.
  if (refusedBy && !isOnlyDriver) giveUpAim(world, ride, 'REFUSED');
  else if (obstacle && !canStillCome(world, ride, obstacle)) giveUpAim(world, ride, obstacle);
  else {
    awaitChosen(world, ride);
    // A driver who is parked in the other direction can still turn in time.
    if (obstacle && driverId) {
      world.raise({ type: 'promise-missed', reservation, driverId, why: obstacle });
    }
    if (isAwaited) tellOfWait(world, reservation, ride, obstacle);
  }
}

/**
 * Tells a passenger who accepts only this driver why the search goes on, and until when. A driver who
 * could answer first gets some time for that, and is then reminded once.
 */
function tellOfWait(
  world: World,
  reservation: Reservation,
  ride: Ride,
  obstacle: Obstacle | null,
): void {
  const tell = () => {
    if (ride.status !== 'SEARCHING') return;
    const end = theTime(clockTime(venezuelaClock(ride.expiresAt)));
    const why = obstacle ?? whyUnanswered(world, ride);
    raiseNews(world, reservation, `${ABSENCES[why]} Lo esperamos hasta ${end} ${ASK_OTHER}`);
    const { driverId } = reservation;
    if (obstacle || !driverId) return;
    if (why === 'SILENT') world.raise({ type: 'promise-unanswered', reservation, driverId });
    // A driver who is at another stop sees the request when they leave it, and is notified then.
    if (isObstacle(why)) world.raise({ type: 'promise-missed', reservation, driverId, why });
  };
  if (obstacle) tell();
  else world.clock.after(OFFER_MS, tell);
}

/**
 * Why a reserved ride can't begin yet. The passenger's screen may be out of date, and still show
 * that the driver is coming.
 */
function whyNotYet(world: World, reservation: Reservation): string {
  const { state, releasedBy } = reservation;
  if (state === 'EXPIRED') return endText(reservation);
  if (state === 'PENDING' && releasedBy) return releaseText(world, reservation);
  return 'Podrás activar el viaje 15 minutos antes de la hora.';
}
