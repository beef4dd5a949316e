import type { DriverPreference, ScheduledRide } from '@/domain/reservations';

import type { Quote } from '../quotes/quote';
import { PLAIN_WISHES } from '../rides/ride';

/** A ride for later. Once it is activated it follows its live ride. */
export interface Reservation {
  readonly id: string;
  readonly passengerId: string;
  readonly wishes: Quote['wishes'];
  readonly scheduledAt: number;
  readonly createdAt: number;
  /** Known by it, a repeated booking books nothing. */
  readonly quoteId: string;
  readonly state: 'PENDING' | 'ACCEPTED' | 'ACTIVATED' | 'CANCELLED' | 'EXPIRED';
  readonly rideId: string | null;
  readonly activatedAt: number | null;

  readonly seriesId: string | null;
  readonly frequency: ScheduledRide['frequency'];
  readonly occurrenceNumber: number;
  readonly occurrenceCount: number;

  readonly preference: DriverPreference;
  /** Whom the passenger wants, with DRIVER. */
  readonly wantedDriverId: string | null;
  readonly fallbackAllowed: boolean;
  /** Its passenger was told that Kelto pays it: until it is over no other ride uses that up. */
  readonly isFree: boolean;
  /** Since when anybody may take it, whatever was preferred. */
  readonly fallbackOpenedAt: number | null;

  readonly driverId: string | null;
  readonly unitId: string | null;
  /** Who gave it back last, until somebody takes it again. */
  readonly releasedBy: string | null;
  /** The driver who didn't want its ride. */
  readonly refusedBy: string | null;
  /** The driver who was told that others are asked, too. */
  readonly warnedDriverId: string | null;
  /** The last reminder that its passenger got. */
  readonly reminder: 'CONFIRM' | 'ACTIVATE' | null;
  readonly passengerConfirmedAt: number | null;
  readonly driverConfirmedAt: number | null;
}

/** How every reservation begins. */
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
  releasedBy: null,
  refusedBy: null,
  warnedDriverId: null,
  reminder: null,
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

/** Not activated yet, and not over. */
export const isOpen = ({ state }: Reservation): boolean =>
  state === 'PENDING' || state === 'ACCEPTED';
