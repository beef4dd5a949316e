import { comesBy, obstacleForPromised, passesLater } from '../journeys/obstacle';
import { hasFreeRide } from '../referrals/referrals';
import { totalCents } from '../rides/ride';
import type { World } from '../world';
import { ABSENCES } from './absences';
import { ACTIVATE_MS, CONFIRM_MS, LONGEST_WAIT_MS, ridesAnyway, unitFor } from './attendance';
import { takesOthers } from './reservation';
import type { Reservation } from './reservation';

/** What happens to a reservation with time: its reminders, the wait for its driver, and its end. */

/** An accepted reservation waits this long after its time for the passenger to begin the ride. */
export const LATE_MS = 30 * 60_000;

/**
 * How long before the agreed time passengers are told again to activate the ride, in case they have
 * missed the first reminder. Until they activate it, no driver is asked.
 */
const LAST_CALL_MS = 5 * 60_000;
/** How long after the agreed time the driver learns that they needn't wait for the passenger. */
const PATIENCE_MS = 5 * 60_000;
/** How often the service looks whether a driver whom a passenger waits for can come now. */
const LOOK_MS = 10_000;

const CAN_COME = 'Tu conductor ya puede llevarte. Activa tu viaje.';
const MAY_TURN = `${ABSENCES.OTHER_WAY} Si quieres esperarlo, activa tu viaje.`;

/**
 * A ride for now is offered to the nearest drivers at work, while a reservation is only listed in
 * drivers' agendas.
 */
export const ASK_NOW = 'Si no quieres esperar, cancela la reserva y pide otro Kelto.';
/** For a passenger whose driver isn't coming, and who accepts no other. */
export const ASK_ANOTHER = 'Cancela esta reserva y pide otro Kelto.';

/**
 * Since the booking, the passenger may have spent their balance. They are warned early, because a
 * transfer takes some time.
 */
const TOP_UP = 'Recarga antes de activarlo: tu saldo no alcanza.';

const REMINDERS = [
  { step: 'CONFIRM', beforeMs: CONFIRM_MS, message: 'Ya puedes confirmar tu viaje.' },
  { step: 'ACTIVATE', beforeMs: ACTIVATE_MS, message: 'Ya puedes activar tu viaje.' },
  { step: 'LAST_CALL', beforeMs: LAST_CALL_MS, message: 'Activa tu viaje para que te recojan.' },
] as const;

/**
 * Plans a reservation's reminders and its end. What became due while the service was down happens
 * now.
 */
export function watchReservation(world: World, reservation: Reservation): void {
  awaitEnd(world, reservation);
  awaitAnswer(world, reservation);
  warnInTime(world, reservation);
  releaseDriver(world, reservation);
  if (reservation.awaitsDriver) lookForDriver(world, reservation);
  for (const { beforeMs } of REMINDERS) {
    whileIn(world, reservation, 'ACCEPTED', reservation.scheduledAt - beforeMs, () => {
      const { driverId, reminder, refusedBy } = reservation;
      // The passenger has already tried, and was told that nobody is coming.
      if (refusedBy && !takesOthers(reservation)) return;
      if (ridesAnyway(world, reservation)) return;
      const message = takeReminder(world, reservation);
      if (!message) return;
      raiseNews(world, reservation, message);
      // The driver gets only the first reminder, and none when they accepted within the last hour.
      if (driverId && !reminder) world.raise({ type: 'promise-due', reservation, driverId });
    });
  }
}

/**
 * When the chosen drivers don't answer in time, others are asked too, if the passenger allows that.
 */
function awaitAnswer(world: World, reservation: Reservation): void {
  const { preference, fallbackAllowed, createdAt, scheduledAt } = reservation;
  if (preference === 'ANY' || !fallbackAllowed) return;
  const time = Math.max(scheduledAt - CONFIRM_MS, (createdAt + scheduledAt) / 2);
  whileIn(world, reservation, 'PENDING', time, () => {
    if (reservation.fallbackOpenedAt) return;
    world.reservations.update(reservation, { fallbackOpenedAt: world.clock.now() });
    const silence =
      preference === 'DRIVER' ? ABSENCES.SILENT : 'Tus favoritos todavía no han respondido.';
    raiseNews(world, reservation, `${silence} Buscamos otro.`);
  });
}

/**
 * Tells a driver that they needn't wait for a passenger who hasn't begun the ride. If the passenger
 * has tried to, they may still be waiting for the driver.
 */
function releaseDriver(world: World, reservation: Reservation): void {
  const time = reservation.scheduledAt + PATIENCE_MS;
  // After a restart, the driver has already been told.
  if (world.clock.now() > time) return;
  whileIn(world, reservation, 'ACCEPTED', time, () => {
    const { driverId, warnedDriverId, activatedAt } = reservation;
    const hasTried = activatedAt !== null || warnedDriverId !== null;
    if (!driverId || hasTried || ridesAnyway(world, reservation)) return;
    world.raise({ type: 'promise-idle', reservation, driverId });
  });
}

/**
 * Called when a passenger couldn't begin the ride, for example because their driver wasn't online
 * yet. Tells them once the driver can come, so that they needn't try again and again.
 */
export function awaitDriver(world: World, reservation: Reservation): void {
  if (reservation.awaitsDriver) return;
  world.reservations.update(reservation, { awaitsDriver: true });
  lookForDriver(world, reservation);
}

function lookForDriver(world: World, reservation: Reservation): void {
  whileIn(world, reservation, 'ACCEPTED', world.clock.now() + LOOK_MS, () => {
    const { awaitsDriver, refusedBy, passengerId, wishes, scheduledAt } = reservation;
    if (!awaitsDriver) return;
    // Passengers who didn't want to wait may search for another vehicle, or ride with it by now.
    const [other] = world.liveRidesOfPassenger(passengerId);
    const isLate = world.clock.now() >= scheduledAt + LONGEST_WAIT_MS;
    const isOver = isLate || refusedBy !== null || !!other?.unitId;
    const unit = unitFor(world, reservation);
    const canCome = comesBy(world, unit, wishes);
    // A driver who has connected at the other end of the line may wait there for the passenger's
    // request.
    const mayTurn =
      obstacleForPromised(world, unit, wishes) === 'OTHER_WAY' &&
      passesLater(world, unit, wishes, 'OTHER_WAY');
    if (!isOver && (other || !(canCome || mayTurn))) return lookForDriver(world, reservation);
    world.reservations.update(reservation, { awaitsDriver: false });
    if (!isOver) raiseNews(world, reservation, canCome ? CAN_COME : MAY_TURN);
  });
}

/** Tells a passenger who has no driver yet, while there is still time to find another ride. */
function warnInTime(world: World, reservation: Reservation): void {
  const time = reservation.scheduledAt - ACTIVATE_MS;
  if (reservation.createdAt >= time) return;
  whileIn(world, reservation, 'PENDING', time, () => {
    if (reservation.reminder) return;
    world.reservations.update(reservation, { reminder: 'ACTIVATE' });
    raiseNews(world, reservation, `Todavía no tienes conductor. ${ASK_NOW}`);
  });
}

/**
 * The text of the latest reminder that is due. Empty if there is none, or if the passenger has had
 * it.
 */
export function takeReminder(world: World, reservation: Reservation): string {
  const { clock, reservations } = world;
  const wait = reservation.scheduledAt - clock.now();
  const due = REMINDERS.findLast(({ beforeMs }) => wait <= beforeMs);
  if (!due || due.step === reservation.reminder) return '';
  reservations.update(reservation, { reminder: due.step });
  return canPay(world, reservation) ? due.message : `${due.message} ${TOP_UP}`;
}

const canPay = (world: World, { passengerId, isFree, wishes }: Reservation): boolean =>
  hasFreeRide(world, passengerId, isFree) ||
  world.ledger.balance(`wallet/${passengerId}`) >= totalCents(wishes);

/**
 * Lets a reservation expire at its time, or `LATE_MS` later if a driver has accepted it. This is
 * called again when it is reopened, since the time may have passed by then.
 */
export function awaitEnd(world: World, reservation: Reservation): void {
  const expire = () => {
    world.reservations.update(reservation, { state: 'EXPIRED' });
    raiseNews(world, reservation, 'Tu reserva venció.');
  };
  const { scheduledAt } = reservation;
  whileIn(world, reservation, 'PENDING', scheduledAt, expire);
  whileIn(world, reservation, 'ACCEPTED', scheduledAt + LATE_MS, expire);
}

/**
 * Runs a task at that time, or at once when it has passed, if the reservation is in that state
 * then.
 */
function whileIn(
  { clock, reservations }: World,
  reservation: Reservation,
  state: Reservation['state'],
  time: number,
  task: () => void,
): void {
  clock.after(Math.max(0, time - clock.now()), () => {
    const isThere = reservations.get(reservation.id) === reservation;
    if (isThere && reservation.state === state) task();
  });
}

export const raiseNews = (world: World, reservation: Reservation, message: string) =>
  world.raise({ type: 'reservation-news', reservation, message });
