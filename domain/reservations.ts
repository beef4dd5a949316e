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
  fare: { totalUsd: number }; // this one ride
  seriesId: string | null;
  frequency: ScheduleFrequency;
  occurrenceNumber: number;
  occurrenceCount: number;
  fallbackOpenedAt: Iso | null;
  pickupMode: RideRequest['pickupMode'];
  /** Both only differ on old reservations: paid in cash, or begun by itself. */
  paymentMethod: 'KELTO_BALANCE' | 'USD_CASH';
  autoActivate: boolean;
  passengerConfirmedAt: Iso | null;
  driverConfirmedAt: Iso | null;
  canConfirm: boolean; // for the side that asks
  unit?: { plate: string }; // from the acceptance on
}

export interface PassengerReservation extends ScheduledRide {
  /** Of its booking: whoever never got the answer knows it by that. */
  quoteId: string;
  arrivalMode: RideRequest['arrivalMode'];
  canActivate: boolean;
  freeRide?: true; // activated now, Kelto pays it
  driver?: { name: string };
  route: { originLat: number; originLng: number; destinationLat: number; destinationLng: number };
}

/** An offer (`mine` false) carries no exact points. */
export interface DriverReservation extends ScheduledRide {
  mine: boolean;
  city: string;
  /** Where the driver has to be at work by then: "Centro → Tipuro", as it is driven. */
  trayecto: string;
  durationMinutes: number;
  finance?:
    | { state: 'PROJECTED'; projectedNetUsdCents: number } // own ones;
    | { state: 'SETTLED'; netUsdCents: number; collectionChannel: 'PLATFORM' | 'DRIVER' }
    | { state: 'REVIEW' | 'NONE' };
}

/** Constant: a change makes every quote stale. Values: free choice. */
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
      fare: RideFare & { breakdownKnown: true }; // for one ride
      laterFareUsd: number; // for each further one of a series: today's surcharge is only today's
      pickupWalkMeters: number;
      pickupWalkMinutes: number;
      compatibleRoute: { name: string };
      pickupOptions: QuoteOption[]; // only those that the number of seats allows
      destinationOptions: [QuoteOption, QuoteOption];
    };
