import type { RidePayment } from '@/domain/payments';
import type { CancelReason } from '@/domain/rides';

import { GAP_MS } from '../accounts/presence';
import { newId } from '../ids';
import {
  dropFareOrders,
  isPaidByOrder,
  orderFare,
  orderOfRide,
  watchOrder,
} from '../orders/orders';
import { hasFreeRide } from '../referrals/referrals';
import { notNow } from '../refusal';
import { silenceOf, STALE_MS } from '../units/lastSeen';
import type { Unit } from '../units/unit';
import type { World } from '../world';
import { awaitPassenger, hasPickupAhead, isFarFrom, meetingPointFor } from './approach';
import { liveRideOf } from './ownRides';
import { passengerName } from './passengerName';
import { NEW_RIDE } from './ride';
import type { Ride, RideWishes } from './ride';
import {
  bookCash,
  collectSurcharge,
  firstPaymentStatus,
  holdFare,
  owesCash,
  refundRide,
  settleRide,
} from './rideMoney';
import { wereSilentTogether } from './silentTogether';

const SEARCH_MS = 150_000;
/**
 * If no suitable vehicle was coming, one often turns in the meantime. The home's main button waits
 * for it as long.
 */
const UNCERTAIN_SEARCH_MS = 15 * 60_000;
/** After such a long search, the passenger may have left in another way. */
const LATE_MS = 4 * 60_000;
export const PICKUP_WAIT_MS = 120_000;
/**
 * A phone in use contacts the service every few seconds. After this time without contact, it counts
 * as offline.
 */
const AWAY_MS = 30_000;
const ASK_AGAIN = 'Puedes solicitar otro Kelto.';

/** Whether the ride is searching, matched or under way. */
export const isLive = ({ endedAt }: Ride) => endedAt === null;

/**
 * Until when the driver has to wait for the passenger at the meeting point. Null before the
 * driver's arrival.
 */
export const waitEndsAt = ({ arrivedAt, agreedAt = 0 }: Ride): number | null =>
  arrivedAt === null ? null : Math.max(arrivedAt, agreedAt) + PICKUP_WAIT_MS;

export const isBeforeItsHour = ({ clock }: World, { agreedAt = 0 }: Ride): boolean =>
  clock.now() < agreedAt;

export function refuseSecondRide(world: World, passengerId: string): void {
  if (liveRideOf(world, passengerId)) throw notNow('Ya tienes un viaje en curso.');
}

export const isKeltosTreat = (
  world: World,
  passengerId: string,
  { paymentMethod }: Pick<RideWishes, 'paymentMethod'>,
): boolean => paymentMethod === 'KELTO_BALANCE' && hasFreeRide(world, passengerId);

/** A search usually lasts a few minutes. With `searchesUntil`, it goes on at least until then. */
export function createRide(
  world: World,
  passengerId: string,
  wishes: RideWishes,
  isFree = isKeltosTreat(world, passengerId, wishes),
  searchesUntil = 0,
): Ride {
  refuseSecondRide(world, passengerId);
  const { trial } = world;
  const now = world.clock.now();
  const searchMs = wishes.isUncertain ? UNCERTAIN_SEARCH_MS : SEARCH_MS;
  const ride: Ride = {
    ...wishes,
    ...NEW_RIDE,
    id: newId(trial ? 'demo-request' : 'viaje'),
    passengerId,
    ...(trial && { trial }),
    ...(isFree && { isFree }),
    createdAt: now,
    expiresAt: Math.max(now + searchMs, searchesUntil),
    // Rides of a trial run stay unpaid, whatever payment method was chosen.
    paymentStatus: trial ? 'PENDING' : firstPaymentStatus(wishes.paymentMethod),
  };
  holdFare(world, ride);
  world.rides.add(ride);
  endSearchInTime(world, ride);
  return ride;
}

/** Continues all searches after a restart. Those that ran out in the meantime end now. */
export function resumeSearches(world: World): void {
  for (const ride of world.rides.all()) {
    if (ride.status === 'SEARCHING') endSearchInTime(world, ride);
  }
}

function endSearchInTime(world: World, ride: Ride): void {
  const { expiresAt } = ride;
  world.clock.after(expiresAt - world.clock.now(), () => {
    if (world.rides.get(ride.id) !== ride || ride.expiresAt !== expiresAt) return;
    endSearch(world, ride);
  });
}

/** Lets a search last as long as one that began while no vehicle was coming. */
export function searchLonger(world: World, ride: Ride): void {
  world.rides.update(ride, { isUncertain: true, expiresAt: ride.createdAt + UNCERTAIN_SEARCH_MS });
  endSearchInTime(world, ride);
}

/** Lets a search go on for as long as it usually lasts, but never longer than a long one. */
export function searchOn(world: World, ride: Ride): void {
  const latest = ride.createdAt + UNCERTAIN_SEARCH_MS;
  if (ride.expiresAt >= latest) return;
  world.rides.update(ride, { expiresAt: Math.min(ride.expiresAt + SEARCH_MS, latest) });
  endSearchInTime(world, ride);
}

/** Lets a long search end as soon as a usual one that begins now. */
export function searchBriefly(world: World, ride: Ride): void {
  const expiresAt = world.clock.now() + SEARCH_MS;
  if (ride.expiresAt <= expiresAt) return;
  world.rides.update(ride, { expiresAt });
  endSearchInTime(world, ride);
}

export function matchRide(
  world: World,
  ride: Ride,
  unit: Unit,
  journeyId: string | null = null,
): void {
  if (ride.unitId === unit.id && ride.status !== 'SEARCHING') return;
  if (ride.status !== 'SEARCHING') {
    throw notNow('La solicitud ya no está disponible.');
  }
  const meetingPoint = meetingPointFor(world, ride, unit);
  const wasAhead = hasPickupAhead(world, { ...ride, meetingPoint }, unit);
  const isReserved = ride.agreedAt !== undefined;
  const wasFoundLate = !isReserved && world.clock.now() - ride.createdAt > LATE_MS;
  const taken = { unitId: unit.id, journeyId, meetingPoint, wasAhead, wasFoundLate };
  world.rides.update(ride, { ...taken, status: 'MATCHED', phase: 'MATCHED' });
  world.searches.delete(ride.id);
  if (isPaidByOrder(ride)) orderFare(world, ride);
  world.raise({ type: 'ride-matched', ride, unit });
}

export function arriveAtPickup(world: World, ride: Ride): void {
  if (ride.arrivedAt) return;
  mustBe(ride, 'MATCHED');
  const arrivedAt = world.clock.now();
  // Some drivers report this long before the stop, or long after it. If the vehicle is still to
  // come, `followVehicle` notifies the passenger once it is really there.
  const isFar = isFarFrom(world, ride, { ...ride.meetingPoint, at: arrivedAt });
  // After a power cut, they may report it before their phone sends its next position.
  const fix = world.fixes.get(ride.unitId ?? '');
  const isUnseen = !!fix && arrivedAt - fix.at > GAP_MS && wereSilentTogether(world, ride);
  if (isFar || isUnseen) world.rides.update(ride, { arrivedAt, isArrivalFalse: true });
  else awaitPassenger(world, ride);
}

export function boardPassenger(world: World, ride: Ride): void {
  if (ride.boardedAt) return;
  mustBe(ride, 'MATCHED');
  world.rides.update(ride, {
    boardedAt: world.clock.now(),
    status: 'PICKED_UP',
    phase: 'IN_PROGRESS',
    isMissed: false,
    // The held fare counts as paid from now on, so that it isn't still on hold when the ride ends.
    ...(ride.paymentStatus === 'HELD' && paidNow(world)),
  });
  const order = orderOfRide(world, ride);
  if (order) watchOrder(world, order);
}

export function arriveAtDropoff(world: World, ride: Ride): void {
  if (ride.dropoffArrivedAt) return;
  mustBe(ride, 'PICKED_UP');
  world.rides.update(ride, { dropoffArrivedAt: world.clock.now() });
}

/** The driver has received the fare in cash. */
export function confirmCash(world: World, ride: Ride): void {
  if (ride.paymentStatus === 'PAID') return;
  if (!owesCash(ride)) throw notNow('Este pago no se cobra en efectivo.');
  bookCash(world, ride);
  world.rides.update(ride, paidNow(world));
  settleRide(world, ride);
  world.raise({ type: 'ride-paid', ride });
}

/** The driver has received all the cash that is still due, during the ride or after it. */
export function receiveCash(world: World, ride: Ride): void {
  if (owesCash(ride)) confirmCash(world, ride);
  collectSurcharge(world, ride);
}

export const NOT_FETCHED = 'El conductor no pudo recogerte.';

/**
 * Ends a ride whose passenger didn't come or, according to the driver, wasn't picked up. A
 * passenger can't be absent from a place where the vehicle never was. After a power cut, nobody is
 * at fault: the driver couldn't find the way, or the passenger has left.
 */
export function missPassenger(world: World, ride: Ride, driverDidNotPickup: boolean): void {
  mustBe(ride, 'MATCHED');
  const isUnknown = wereSilentTogether(world, ride);
  const wasThere = !driverDidNotPickup && !ride.isArrivalFalse && !isUnknown;
  const endReason = wasThere
    ? 'El conductor registró que no abordaste. Si no fue así, escribe a soporte.'
    : NOT_FETCHED;
  // A driver who came before the agreed time isn't at fault. They may have other passengers aboard,
  // who can't wait until then.
  const isEarly = ride.arrivedAt !== null && isBeforeItsHour(world, ride);
  const whoFailed = isEarly || isUnknown ? null : 'DRIVER';
  world.rides.update(ride, { endReason, missedBy: wasThere ? 'PASSENGER' : whoFailed });
  end(world, ride, driverDidNotPickup ? 'CANCELLED' : 'NO_SHOW');
  const reason = wasThere ? endReason : `${endReason} ${ASK_AGAIN}`;
  world.raise({ type: 'ride-cancelled', ride, reason });
}

/**
 * Ends a ride whose driver has been out of contact for so long that the passenger shouldn't wait
 * any longer.
 */
export function giveUpDriver(world: World, ride: Ride): void {
  mustBe(ride, 'MATCHED');
  const endReason = 'Perdimos el contacto con tu conductor.';
  world.rides.update(ride, { endReason });
  cancelRide(world, ride, `${endReason} ${ASK_AGAIN}`);
}

export function completeRide(world: World, ride: Ride): void {
  if (ride.status === 'COMPLETED') return;
  mustBe(ride, 'PICKED_UP');
  end(world, ride, 'COMPLETED');
  settleRide(world, ride);
  world.raise({ type: 'ride-completed', ride });
}

export function cancelRide(world: World, ride: Ride, reason: string): void {
  if (ride.status === 'CANCELLED') return;
  if (ride.status !== 'SEARCHING' && ride.status !== 'MATCHED') {
    throw notNow('Este viaje ya no se puede cancelar.');
  }
  end(world, ride, 'CANCELLED');
  world.raise({ type: 'ride-cancelled', ride, reason });
}

/** If the search has already run out, nothing changes: the passenger has what they wanted. */
export function cancelByPassenger(world: World, ride: Ride, why?: CancelReason): void {
  if (ride.status === 'EXPIRED') return;
  const hadDriver = ride.status === 'MATCHED';
  cancelRide(world, ride, 'Cancelaste tu solicitud.');
  if (why) world.rides.update(ride, { cancelReason: why });
  if (!hadDriver) return;
  world.raise({
    type: 'passenger-asks',
    ride,
    message: `${passengerName(world, ride)} canceló el viaje.`,
  });
  const unit = world.units.get(ride.unitId);
  const silence = unit ? silenceOf(world, unit) : 0;
  const wasSilent = silence > STALE_MS || wereSilentTogether(world, ride);
  if (wasSilent) world.rides.update(ride, { wasSilent });
  if (unit && silence > AWAY_MS) tellLater(world, unit, ride);
}

/** Tells the driver that the ride has ended, as soon as their phone is back online. */
export const tellLater = (world: World, unit: Unit, { id }: Ride) =>
  world.units.update(unit, { untoldEnds: [...unit.untoldEnds, id] });

/**
 * Ends a search because no driver accepted in time, or because the only one who was asked isn't
 * coming.
 */
export function endSearch(world: World, ride: Ride): void {
  if (ride.status !== 'SEARCHING') return;
  end(world, ride, 'EXPIRED');
  world.raise({ type: 'ride-expired', ride });
}

const paidNow = ({ clock }: World) => ({ paymentStatus: 'PAID', paidAt: clock.now() }) as const;

type End = 'COMPLETED' | 'CANCELLED' | 'EXPIRED' | 'NO_SHOW';

function end(world: World, ride: Ride, status: End): void {
  const hadNoTrip = status !== 'COMPLETED';
  world.rides.update(ride, {
    status,
    phase: status,
    endedAt: world.clock.now(),
    lastFix: ride.lastFix ?? world.fixes.get(ride.unitId ?? ''),
    ...(hadNoTrip && { paymentStatus: paymentWithoutTrip(ride) }),
  });
  if (hadNoTrip) {
    refundRide(world, ride);
    dropFareOrders(world, ride);
  }
  world.passengerFixes.delete(ride.id);
  world.searches.delete(ride.id);
}

const paymentWithoutTrip = ({ paymentStatus, isFree }: Ride): RidePayment['paymentStatus'] =>
  !isFree && (paymentStatus === 'HELD' || paymentStatus === 'PAID') ? 'REFUNDED' : 'CANCELLED';

function mustBe(ride: Ride, status: Ride['status']): void {
  if (ride.status !== status) throw notNow('El viaje cambió. Actualiza la pantalla.');
}
