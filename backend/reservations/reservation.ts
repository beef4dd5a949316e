import type { DriverPreference, ScheduledRide } from '@/domain/reservations';

import type { Quote } from '../quotes/quote';
import { PLAIN_WISHES } from '../rides/ride';

/** A ride for later. Once it is activated, its status is that of its ride. */
export interface Reservation {
  readonly id: string;
  readonly passengerId: string;
  readonly wishes: Quote['wishes'];
  readonly scheduledAt: number;
  readonly createdAt: number;
  /** The quote that it was booked with. A second booking with the same quote changes nothing. */
  readonly quoteId: string;
  readonly state: 'PENDING' | 'ACCEPTED' | 'ACTIVATED' | 'CANCELLED' | 'EXPIRED';
  readonly rideId: string | null;
  readonly activatedAt: number | null;

  readonly seriesId: string | null;
  readonly frequency: ScheduledRide['frequency'];
  readonly occurrenceNumber: number;
  readonly occurrenceCount: number;

  readonly preference: DriverPreference;
  /** The driver whom the passenger chose, when `preference` is DRIVER. */
  readonly wantedDriverId: string | null;
  readonly fallbackAllowed: boolean;
  /**
   * The passenger was told that Kelto pays for this ride. One free ride is set aside for it until
   * it is over.
   */
  readonly isFree: boolean;
  /** Since when any driver may take it, whatever the passenger preferred. */
  readonly fallbackOpenedAt: number | null;

  /**
   * The driver who has accepted it. Null again if they release it, or if they refuse the ride and
   * others may take it.
   */
  readonly driverId: string | null;
  readonly unitId: string | null;
  /** The driver who released it last, until somebody accepts it again. */
  readonly releasedBy: string | null;
  /**
   * The driver who refused the ride when the passenger began it, or gave it up on the way. Null
   * again once a driver takes it.
   */
  readonly refusedBy: string | null;
  /**
   * The driver who was told that their passenger couldn't begin the ride with them, or that others
   * are asked, too. They are told only once, unless they could come in the meantime.
   */
  readonly warnedDriverId: string | null;
  /**
   * The passenger couldn't begin the ride, and accepts only this driver. They are told, once, when
   * the driver can come.
   */
  readonly awaitsDriver: boolean;
  /** When they were told so. */
  readonly calledAt: number | null;
  /** The passenger was told that the driver is on the way to somebody who rides together with them. */
  readonly wasCalled: boolean;
  /**
   * The last reminder that the passenger got: what they can do now, or that they have no driver
   * yet.
   */
  readonly reminder: 'CONFIRM' | 'ACTIVATE' | 'LAST_CALL' | null;
  readonly passengerConfirmedAt: number | null;
  readonly driverConfirmedAt: number | null;
}

/** What has become of a driver's promise so far. It starts afresh with each driver who accepts. */
export const NEW_PROMISE = {
  releasedBy: null,
  refusedBy: null,
  warnedDriverId: null,
  awaitsDriver: false,
  calledAt: null,
  wasCalled: false,
  reminder: null,
} as const;

const NEW_RESERVATION: Omit<
  Reservation,
  | 'id'
  | 'passengerId'
  | 'wishes'
  | 'scheduledAt'
  | 'createdAt'
  | 'quoteId'
  | 'seriesId'
  | 'frequency'
  | 'occurrenceNumber'
  | 'occurrenceCount'
  | 'preference'
  | 'wantedDriverId'
  | 'fallbackAllowed'
> = {
  state: 'PENDING',
  isFree: false,
  rideId: null,
  activatedAt: null,
  fallbackOpenedAt: null,
  driverId: null,
  unitId: null,
  ...NEW_PROMISE,
  passengerConfirmedAt: null,
  driverConfirmedAt: null,
};

export const newReservation = (
  given: Omit<Reservation, keyof typeof NEW_RESERVATION> & Partial<Reservation>,
): Reservation => ({
  ...NEW_RESERVATION,
  ...given,
  wishes: { ...PLAIN_WISHES, ...given.wishes },
});

/**
 * Whether another driver may come than the one who has accepted the reservation. A passenger who
 * asked for any driver hasn't chosen this one.
 */
export const takesOthers = ({ preference, fallbackAllowed }: Reservation): boolean =>
  fallbackAllowed || preference === 'ANY';

/** Whether the reservation is offered to every driver, whatever the passenger preferred. */
export const isForAll = ({ preference, fallbackOpenedAt }: Reservation): boolean =>
  preference === 'ANY' || fallbackOpenedAt !== null;

/**
 * What changes when the reservation's driver refuses the ride. They lose the reservation, unless
 * the passenger accepts nobody else.
 */
export const afterRefusal = (reservation: Reservation): Partial<Reservation> => ({
  refusedBy: reservation.driverId,
  ...(takesOthers(reservation) && { driverId: null, unitId: null, driverConfirmedAt: null }),
});

/** Whether the reservation is neither activated nor over. */
export const isOpen = ({ state }: Reservation): boolean =>
  state === 'PENDING' || state === 'ACCEPTED';

/** Passengers of one trayecto and direction ride together if their times differ by at most this. */
const TOGETHER_MS = 5 * 60_000;

/** The time between two reserved rides, in milliseconds. */
export const apart = (a: Reservation, b: Reservation): number =>
  Math.abs(a.scheduledAt - b.scheduledAt);

/** Whether two passengers go the same way at the same time, and share the vehicle. */
export const rideTogether = (a: Reservation, b: Reservation): boolean =>
  apart(a, b) <= TOGETHER_MS &&
  a.passengerId !== b.passengerId &&
  a.wishes.routeId === b.wishes.routeId &&
  a.wishes.direction === b.wishes.direction &&
  !a.wishes.exclusive &&
  !b.wishes.exclusive;
