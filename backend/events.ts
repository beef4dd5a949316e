import type { ServiceAlert } from '@/domain/corridors';

import type { Account } from './accounts/account';
import type { Charge } from './fares/fareCharge';
import type { Order } from './orders/order';
import type { Absence, Obstacle } from './reservations/absences';
import type { Reservation } from './reservations/reservation';
import type { Ride } from './rides/ride';
import type { Ticket, TicketMessage } from './support/ticket';
import type { TownDirection } from './town/trayectos';
import type { Fix, Unit } from './units/unit';

/**
 * All events of the town. The `...News.ts` file of each topic says what people are told about them.
 */
export type WorldEvent =
  | AccountEvent
  | DemoEvent
  | FareEvent
  | JourneyEvent
  | OrderEvent
  | ReferralEvent
  | ReservationEvent
  | RideEvent
  | TrackingEvent
  | TicketEvent
  | UnitEvent;

export type AccountEvent =
  | { type: 'password-changed'; account: Account }
  /**
   * `former` is the old address. For some days, a forgotten password can still be reset through it.
   */
  | { type: 'email-changed'; account: Account; former: string }
  /** From now on, this driver's earnings go to another bank account. */
  | { type: 'payout-account-changed'; account: Account }
  | {
      type: 'service-notice';
      account: Account;
      kind: ServiceAlert['type'];
      title: string;
      message: string;
    };

/** An event of a ride in a trial run. Only its passenger is told about it. */
export interface DemoEvent {
  type: 'demo-ride-event';
  event: RideEvent;
}

export interface FareEvent {
  type: 'fare-raised' | 'fare-answered';
  charge: Charge;
}

export type JourneyEvent =
  /** `journey-changed` means that something on the driver's screens has changed. */
  | { type: 'journey-changed'; unit: Unit }
  | { type: 'ride-offered'; unit: Unit; ride: Ride }
  /** The driver gets no more requests, because their debt has reached its limit. */
  | { type: 'credit-used-up'; unit: Unit };

export interface OrderEvent {
  type: 'order-paid' | 'order-refused';
  order: Order;
}

export interface ReferralEvent {
  type: 'invite-qualified';
  owner: Account;
  invited: Account;
}

export type ReservationEvent =
  /**
   * A passenger has chosen this driver for a reserved ride, or has them among the favourites who
   * may take it. For a series, `reservation` is the first one that they could accept.
   */
  | { type: 'promise-wanted'; reservation: Reservation; driverId: string }
  /** A reserved ride that this driver has accepted begins in an hour. */
  | { type: 'promise-due'; reservation: Reservation; driverId: string }
  /** The passenger wants to begin the reserved ride, but its driver can't come now. */
  | { type: 'promise-missed'; reservation: Reservation; driverId: string; why: Obstacle }
  /** The passenger waits for this driver alone, who hasn't answered the request yet. */
  | { type: 'promise-unanswered'; reservation: Reservation; driverId: string }
  /** The agreed time has passed, and the passenger hasn't tried to begin the ride. */
  | { type: 'promise-idle'; reservation: Reservation; driverId: string }
  | { type: 'reservation-news'; reservation: Reservation; message: string }
  /** The reserved ride begins soon, but another ride of the passenger hasn't been ended yet. */
  | { type: 'reservation-held-up'; reservation: Reservation }
  /**
   * The driver who had accepted isn't coming, or not yet, so others are asked, too. `driverId` is
   * the driver to be told, if any.
   */
  | { type: 'reservation-opened'; reservation: Reservation; why: Absence; driverId: string | null }
  /** Another driver picks up the passenger, instead of this one, who had accepted the ride. */
  | { type: 'reservation-passed-on'; reservation: Reservation; driverId: string }
  /** A passenger has cancelled these reserved rides, which this driver had accepted. */
  | { type: 'reservations-cancelled'; driverId: string; reservations: readonly Reservation[] };

export type RideEvent =
  | { type: 'ride-matched'; ride: Ride; unit: Unit }
  | { type: 'ride-changed'; ride: Ride }
  /** The payment of the ride has arrived, whoever confirmed it. */
  | { type: 'ride-paid'; ride: Ride }
  | { type: 'vehicle-near' | 'vehicle-arrived' | 'dropoff-near'; ride: Ride }
  | { type: 'ride-completed' | 'ride-expired'; ride: Ride }
  /** The passenger had asked to get off, and the driver says that they are still aboard. */
  | { type: 'stop-declined'; ride: Ride }
  /**
   * The passenger had asked for another stop, and doesn't get it: the driver has refused it or hasn't
   * answered in time, or the passenger's balance is too low.
   */
  | { type: 'change-declined'; ride: Ride }
  /** Neither the driver who was coming nor the passenger has been in contact for some time. */
  | { type: 'driver-silent'; ride: Ride }
  /** Money was returned to the passenger's balance. */
  | { type: 'ride-refunded'; ride: Ride; cents: number }
  /**
   * Something that the driver must know about their passenger, for example that they want to get
   * off or have cancelled.
   */
  | { type: 'passenger-asks'; ride: Ride; message: string }
  | { type: 'ride-cancelled'; ride: Ride; reason: string };

export interface TicketEvent {
  type: 'ticket-answered';
  ticket: Ticket;
  message: TicketMessage;
}

export type TrackingEvent =
  /** This passenger has set an alert for this unit, and it is close now. */
  | { type: 'unit-near'; accountId: string; unit: Unit }
  /** This passenger has set an alert for this unit, but it isn't coming for now. */
  | { type: 'unit-gone'; accountId: string; unit: Unit }
  /** This passenger is waiting for the next suitable vehicle, and one is coming. */
  | {
      type: 'unit-approaching';
      accountId: string;
      direction: TownDirection;
      minutes: number;
      /** Whether the passenger could reach the vehicle from where they began to wait. */
      isInReach: boolean;
    }
  /** This passenger was waiting for the next suitable vehicle, but the time for that is over. */
  | { type: 'interest-over'; accountId: string };

export interface UnitEvent {
  type: 'unit-moved';
  unit: Unit;
  fix: Fix;
}
