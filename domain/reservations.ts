import type { QuoteOption, RideFare, RideRequest } from './rides';
import type { ScheduleFrequency } from './schedule';
import type { Iso } from './values';

export const DRIVER_PREFERENCES = ['ANY', 'FAVORITES', 'DRIVER'] as const;
export type DriverPreference = (typeof DRIVER_PREFERENCES)[number];

export interface ScheduledRide {
  id: string;
  status:
    | 'PENDING'
    | 'ACCEPTED'
    | 'ACTIVATED'
    | 'SEARCHING'
    | 'MATCHED'
    | 'PICKED_UP'
    | 'COMPLETED'
    | 'CANCELLED'
    | 'EXPIRED';
  scheduledAt: Iso;
  partySize: number;
  originLabel: string;
  destinationLabel: string;
  /** The price of this one ride, not of its series. 0 for a passenger whose ride Kelto pays. */
  fare: { totalUsd: number };
  seriesId: string | null;
  frequency: ScheduleFrequency;
  occurrenceNumber: number;
  occurrenceCount: number;
  fallbackOpenedAt: Iso | null;
  pickupMode: RideRequest['pickupMode'];
  /**
   * The service always sends KELTO_BALANCE, and false for `autoActivate`. The app displays any
   * other value as that of an earlier reservation.
   */
  paymentMethod: 'KELTO_BALANCE' | 'USD_CASH';
  autoActivate: boolean;
  passengerConfirmedAt: Iso | null;
  driverConfirmedAt: Iso | null;
  canConfirm: boolean; // whether the passenger or driver who asks can confirm it now
  unit?: { plate: string }; // from the acceptance on
}

export interface PassengerReservation extends ScheduledRide {
  /**
   * The quote that was booked. If the response to a booking is lost, the app finds the reservation
   * by it.
   */
  quoteId: string;
  arrivalMode: RideRequest['arrivalMode'];
  canActivate: boolean;
  walk: string; // how far the passenger walks and where to; '' once the ride has begun or can't any more
  freeRide?: true; // Kelto would pay this ride if it were activated now
  driver?: { name: string };
  route: { originLat: number; originLng: number; destinationLat: number; destinationLng: number };
}

/** A reservation as drivers see it. Until it is theirs (`mine`), it contains no exact places. */
export interface DriverReservation extends ScheduledRide {
  mine: boolean;
  city: string;
  /** The trayecto and direction to work on at the scheduled time: "Centro → Tipuro". */
  trayecto: string;
  durationMinutes: number;
  /** What the driver earns from the ride. Only on a reservation that is theirs. */
  finance?:
    | { state: 'PROJECTED'; projectedNetUsdCents: number }
    | { state: 'SETTLED'; netUsdCents: number; collectionChannel: 'PLATFORM' | 'DRIVER' }
    | { state: 'REVIEW' | 'NONE' };
}

/**
 * The booking rules. They never change while the service runs: the app drops a quote when they do.
 */
export interface ScheduledConfig {
  enabled: true;
  balancePayment: true;
  daily: true;
  weekly: true;
  monthly: true;
  fallback: true;
  maxDays: 30;
  maxSeats: 4;
  minMinutes: 5;
  maxOccurrences: 30;
  maxHorizonDays: 180;
}

export type ScheduledQuote =
  | { available: false; message: string }
  | {
      available: true;
      quoteId: string;
      quote: { expiresAt: Iso };
      fare: RideFare & { breakdownKnown: true }; // of one ride
      laterFareUsd: number; // of each later ride of a series, without the surcharge that today has
      pickupWalkMeters: number;
      pickupWalkMinutes: number;
      compatibleRoute: { name: string };
      pickupOptions: QuoteOption[]; // only those that the number of seats allows
      destinationOptions: [QuoteOption, QuoteOption];
    };
