import { clockTime, theTime, venezuelaClock } from '@/domain/venezuelaTime';

import { comesBy, obstacleForPromised } from '../journeys/obstacle';
import { walkBetween } from '../quotes/quoteRecord';
import { hasFreeRide } from '../referrals/referrals';
import { totalCents } from '../rides/ride';
import type { World } from '../world';
import { ABSENCES } from './absences';
import type { Obstacle } from './absences';
import {
  ACTIVATE_MS,
  CONFIRM_MS,
  isFetched,
  isRiding,
  mayBegin,
  obstacleToBegin,
  rideInstead,
  unitFor,
} from './attendance';
import { isForAll, takesOthers } from './reservation';
import type { Reservation } from './reservation';

/** What happens to a reservation with time: its reminders, the wait for its driver, and its end. */

/** An accepted reservation waits this long after its time for the passenger to begin the ride. */
export const LATE_MS = 30 * 60_000;

/**
 * How long before the agreed time passengers are told again to activate the ride, in case they have
 * missed the first reminder. Until they activate it, no driver is asked.
 */
const LAST_CALL_MS = 5 * 60_000;
/**
 * How long before the agreed time passengers are asked whether another ride is over. If they say so
 * and the driver doesn't answer, that ride ends five minutes later, in time for the last call.
 */
const OTHER_RIDE_MS = 10 * 60_000;
/**
 * A passenger who has waited this long for another vehicle may have ridden in it, although its
 * driver has reported nothing.
 */
const FORGOTTEN_MS = 20 * 60_000;
/**
 * How long after the agreed time the driver learns that they needn't wait for the passenger, or, if
 * the driver could only come later, after the passenger was told so.
 */
const PATIENCE_MS = 5 * 60_000;
/**
 * How often the service looks whether a driver whom a passenger waits for can come now, or whether
 * the passenger's other ride is over.
 */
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
const TOP_UP = 'Recarga antes de activar el viaje: tu saldo no alcanza.';

const REMINDERS = [
  { step: 'CONFIRM', beforeMs: CONFIRM_MS, message: 'Ya puedes confirmar tu asistencia.' },
  { step: 'ACTIVATE', beforeMs: ACTIVATE_MS, message: 'Actívalo para que te recojan.' },
  { step: 'LAST_CALL', beforeMs: LAST_CALL_MS, message: 'Actívalo ya o no te recogerán.' },
] as const;

/**
 * Plans a reservation's reminders and its end. What became due while the service was down happens
 * now, except for reminders, which come after `pauseMs`.
 */
export function watchReservation(world: World, reservation: Reservation, pauseMs = 0): void {
  awaitEnd(world, reservation);
  awaitAnswer(world, reservation);
  warnInTime(world, reservation);
  askAboutOtherRide(world, reservation);
  releaseDriver(world, reservation);
  if (reservation.awaitsDriver) lookForDriver(world, reservation);
  const earliest = world.clock.now() + pauseMs;
  for (const { beforeMs } of REMINDERS) {
    remind(world, reservation, Math.max(earliest, reservation.scheduledAt - beforeMs));
  }
}

function remind(world: World, reservation: Reservation, time: number): void {
  whileIn(world, reservation, 'ACCEPTED', time, () => {
    const { driverId, reminder, refusedBy } = reservation;
    // The passenger has already tried, and was told that nobody is coming.
    if (refusedBy && !takesOthers(reservation)) return;
    const message = takeReminder(world, reservation);
    if (!message) return;
    raiseNews(world, reservation, message);
    // The driver gets only the first reminder, and none when they accepted within the last hour. A
    // driver who can't come yet gets another one, while there is still time to drive there.
    const isMissing = reservation.awaitsDriver && reservation.warnedDriverId !== driverId;
    if (driverId && (!reminder || isMissing)) {
      world.raise({ type: 'promise-due', reservation, driverId });
    }
  });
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
 * Asks the passenger whether another ride is over, if they are aboard or have waited for long. Its
 * driver may have forgotten to report it, and nobody can begin a second one.
 */
function askAboutOtherRide(world: World, reservation: Reservation): void {
  const time = reservation.scheduledAt - OTHER_RIDE_MS;
  // After a restart, the passenger has already been asked.
  if (world.clock.now() > time) return;
  whileIn(world, reservation, 'ACCEPTED', time, () => {
    const rides = world.liveRidesOfPassenger(reservation.passengerId);
    const since = world.clock.now() - FORGOTTEN_MS;
    const mayBeOver = rides.some(
      ({ unitId, boardedAt, createdAt }) => unitId && (boardedAt !== null || createdAt < since),
    );
    if (!mayBeOver || rideInstead(world, reservation)) return;
    world.raise({ type: 'reservation-held-up', reservation });
  });
}

/**
 * Tells a driver that they needn't wait for a passenger who hasn't begun the ride, or who has found
 * another vehicle.
 */
function releaseDriver(world: World, reservation: Reservation): void {
  const time = patienceEnds(reservation);
  // After a restart, the driver has already been told.
  if (world.clock.now() > time) return;
  whileIn(world, reservation, 'ACCEPTED', time, () => {
    // A passenger who has been called in the meantime gets some more time.
    if (patienceEnds(reservation) > time) return;
    const isWaiting = mayWait(reservation) && !rideInstead(world, reservation);
    if (!isWaiting && !isFetched(world, reservation)) tellIdle(world, reservation);
  });
}

/**
 * Called when the passenger finds another vehicle. If the driver wasn't released at the usual time,
 * because the passenger was waiting for them, they are now.
 */
export function releaseLate(world: World, reservation: Reservation): void {
  const isLate = world.clock.now() > patienceEnds(reservation);
  if (isLate && mayWait(reservation)) tellIdle(world, reservation);
}

const patienceEnds = ({ scheduledAt, calledAt }: Reservation): number =>
  Math.max(scheduledAt, calledAt ?? 0) + PATIENCE_MS;

/**
 * Whether the passenger has tried to begin the ride, and may still be waiting for the driver. It
 * doesn't count if they were told later that the driver can come.
 */
const mayWait = ({ awaitsDriver, activatedAt, calledAt }: Reservation): boolean =>
  awaitsDriver || (activatedAt ?? 0) > (calledAt ?? 0);

function tellIdle(world: World, reservation: Reservation): void {
  const { state, driverId, refusedBy } = reservation;
  if (state !== 'ACCEPTED' || !driverId || refusedBy) return;
  world.raise({ type: 'promise-idle', reservation, driverId });
}

/**
 * Called when a passenger can't begin the ride, for example because their driver isn't online yet.
 * Tells the driver so, once, and the passenger when the driver can come, so that they needn't try
 * again and again.
 */
export function awaitDriver(world: World, reservation: Reservation, why: Obstacle): void {
  const { driverId, warnedDriverId } = reservation;
  if (driverId && driverId !== warnedDriverId) {
    world.reservations.update(reservation, { warnedDriverId: driverId });
    world.raise({ type: 'promise-missed', reservation, driverId, why });
  }
  callOnceThere(world, reservation);
}

/** Tells the passenger when their driver can come. */
function callOnceThere(world: World, reservation: Reservation): void {
  if (reservation.awaitsDriver) return;
  world.reservations.update(reservation, { awaitsDriver: true });
  lookForDriver(world, reservation);
}

function lookForDriver(world: World, reservation: Reservation, knowsOfTurn = false): void {
  whileIn(world, reservation, 'ACCEPTED', world.clock.now() + LOOK_MS, () => {
    const { awaitsDriver, refusedBy, wishes } = reservation;
    if (!awaitsDriver) return;
    // Passengers who didn't want to wait may have got on another vehicle by now.
    if (refusedBy || rideInstead(world, reservation)?.boardedAt) {
      world.reservations.update(reservation, { awaitsDriver: false });
      return;
    }
    const canBegin = mayBegin(world, reservation);
    const unit = unitFor(world, reservation);
    if (canBegin && comesBy(world, unit, wishes)) {
      callPassenger(world, reservation, CAN_COME);
      return;
    }
    // A driver who has connected at the other end of the line may wait there for the passenger's
    // request.
    const mayTurn =
      canBegin && !knowsOfTurn && obstacleForPromised(world, unit, wishes) === 'OTHER_WAY';
    if (mayTurn) raiseNews(world, reservation, MAY_TURN);
    lookForDriver(world, reservation, knowsOfTurn || mayTurn);
  });
}

/**
 * Tells a passenger that the driver can come now. The driver waits some minutes for them, and is told
 * again if something else then keeps the passenger from beginning the ride.
 */
export function callPassenger(world: World, reservation: Reservation, message: string): void {
  const calledAt = world.clock.now();
  world.reservations.update(reservation, { awaitsDriver: false, warnedDriverId: null, calledAt });
  const text = withWalk(world, reservation, withTopUp(world, reservation, message));
  raiseNews(world, reservation, text);
  // Earlier, `watchReservation` has already planned it.
  if (calledAt > reservation.scheduledAt) releaseDriver(world, reservation);
}

/**
 * The call to begin the ride. If the passenger can't, because the only driver whom they accept can't
 * come now, they read that instead, and are called later.
 */
export const callOrWait = (world: World, reservation: Reservation, message: string): string =>
  withTopUp(world, reservation, callText(world, reservation, message));

function callText(world: World, reservation: Reservation, message: string): string {
  const why = obstacleToBegin(world, reservation);
  if (!why) return message;
  const text = `${ABSENCES[why]} Te avisamos cuando pueda llevarte.`;
  // Many drivers connect only shortly before the agreed time. Until then, nobody is late.
  if (world.clock.now() < reservation.scheduledAt - LAST_CALL_MS) {
    callOnceThere(world, reservation);
    return text;
  }
  awaitDriver(world, reservation, why);
  return `${text} ${ASK_NOW}`;
}

/** Tells a passenger who has no driver yet, while there is still time to find another ride. */
function warnInTime(world: World, reservation: Reservation): void {
  const time = reservation.scheduledAt - ACTIVATE_MS;
  if (reservation.createdAt >= time) return;
  whileIn(world, reservation, 'PENDING', time, () => {
    if (reservation.reminder) return;
    world.reservations.update(reservation, { reminder: 'ACTIVATE' });
    const isGivenUp = reservation.releasedBy && !mayFindOther(world, reservation);
    const message = isGivenUp
      ? releaseText(world, reservation)
      : `Todavía no tienes conductor. ${ASK_NOW}`;
    raiseNews(world, reservation, message);
  });
}

/** Whether anybody is asked besides the driver who has just released the reservation. */
function mayFindOther({ accounts }: World, reservation: Reservation): boolean {
  const { preference, passengerId, releasedBy } = reservation;
  if (isForAll(reservation)) return true;
  const favorites = accounts.get(passengerId)?.favoriteDrivers ?? [];
  return preference === 'FAVORITES' && favorites.some((id) => id !== releasedBy);
}

/** What the passenger is told when their driver has released the reservation. */
export function releaseText(world: World, reservation: Reservation): string {
  const isSoon = world.clock.now() >= reservation.scheduledAt - ACTIVATE_MS;
  const [search, end] = isSoon
    ? [`Buscamos otro. ${ASK_NOW}`, ASK_ANOTHER]
    : ['Buscamos otro.', 'Cancela esta reserva y programa otra para viajar con alguien más.'];
  return `${ABSENCES.REFUSED} ${mayFindOther(world, reservation) ? search : end}`;
}

/**
 * The text of the latest reminder that is due, after the given news. Empty if there is none, if the
 * passenger has had it, or if another ride keeps them from beginning this one.
 */
export function takeReminder(world: World, reservation: Reservation, news = ''): string {
  const { clock, reservations } = world;
  const wait = reservation.scheduledAt - clock.now();
  const due = REMINDERS.findLast(({ beforeMs }) => wait <= beforeMs);
  if (!due || due.step === reservation.reminder) return '';
  const isCall = due.step !== 'CONFIRM';
  if (isCall && isRiding(world, reservation)) {
    remind(world, reservation, clock.now() + LOOK_MS);
    return '';
  }
  if (isCall && rideInstead(world, reservation)) return '';
  reservations.update(reservation, { reminder: due.step });
  const reminder = isCall ? callText(world, reservation, due.message) : due.message;
  const text = withTopUp(world, reservation, `${news} ${reminder}`.trim());
  // After advice to look for another vehicle, the walk would seem to lead to that one.
  return text.includes(ASK_NOW) ? text : withWalk(world, reservation, text);
}

/**
 * Where the passenger has to be at the agreed time, and how far they walk. They must know it before
 * they can begin the ride, which may be too late to set out. Phones and the list of messages cut long
 * texts, so the time comes first. Empty if the passenger needn't walk.
 */
export function walkText({ clock }: World, reservation: Reservation): string {
  const { wishes, scheduledAt, state, refusedBy } = reservation;
  const { origin, meetingPoint } = wishes;
  const { walkDurationMinutes: minutes } = walkBetween(origin, meetingPoint);
  if (minutes === 0) return '';
  const walkMs = minutes * 60_000;
  const leavesAt = scheduledAt - walkMs;
  // The reminder to begin the ride comes too late for a longer walk, so say when to leave. Nobody
  // should set out before a driver has accepted.
  const hasDriver = state === 'ACCEPTED' && !refusedBy;
  const isLong = hasDriver && walkMs > ACTIVATE_MS && clock.now() < leavesAt;
  const walk = isLong
    ? `Sal a ${theTime(clockTime(venezuelaClock(leavesAt)))}: caminas`
    : 'Caminas';
  return `${walk} ${minutes} min hasta el punto de encuentro: ${meetingPoint.label}.`;
}

export const withWalk = (world: World, reservation: Reservation, message: string): string =>
  `${message} ${walkText(world, reservation)}`.trim();

/** Phones cut long texts, so the warning comes first. */
const withTopUp = (world: World, reservation: Reservation, message: string): string =>
  canPay(world, reservation) ? message : `${TOP_UP} ${message}`;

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
    raiseNews(world, reservation, endText(reservation));
  };
  const { scheduledAt } = reservation;
  whileIn(world, reservation, 'PENDING', scheduledAt, expire);
  whileIn(world, reservation, 'ACCEPTED', scheduledAt + LATE_MS, expire);
}

/** Why a reservation has expired, and what the passenger can do now. */
export function endText({ driverId }: Reservation): string {
  const why = driverId
    ? `porque pasaron ${LATE_MS / 60_000} minutos desde la hora acordada`
    : 'sin conductor';
  return `Tu reserva venció ${why}. Si todavía quieres viajar, pide un Kelto en Inicio.`;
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
