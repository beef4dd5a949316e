import type { ScheduledRide } from '@/domain/reservations';

import type { Quote } from '../quotes/quote';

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

  readonly preference: 'ANY' | 'FAVORITES' | 'DRIVER';
  /** Whom the passenger wants, with DRIVER. */
  readonly wantedDriverId: string | null;
  readonly fallbackAllowed: boolean;
  /** Since when anybody may take it, whatever was preferred. */
  readonly fallbackOpenedAt: number | null;

  readonly driverId: string | null;
  readonly unitId: string | null;
  /** Who gave it back last, until somebody takes it again. */
  readonly releasedBy: string | null;
  readonly passengerConfirmedAt: number | null;
  readonly driverConfirmedAt: number | null;
}

/** Not activated yet, and not over. */
export const isOpen = ({ state }: Reservation): boolean =>
  state === 'PENDING' || state === 'ACCEPTED';
