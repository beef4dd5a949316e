import type { ServiceAlert } from '@/domain/corridors';

import type { Account } from './accounts/account';
import type { Charge } from './fares/fareCharge';
import type { Order } from './orders/order';
import type { Absence, Obstacle } from './reservations/absences';
import type { Reservation } from './reservations/reservation';
import type { Ride } from './rides/ride';
import type { Ticket, TicketMessage } from './support/ticket';
import type { Fix, Unit } from './units/unit';

/** All that happens in the town. What people hear of it stands in each topic's news. */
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
  /** A forgotten password is still mended through the former one. */
  | { type: 'email-changed'; account: Account; former: string }
  | {
      type: 'service-notice';
      account: Account;
      kind: ServiceAlert['type'];
      title: string;
      message: string;
    };

/** What happens to a ride of a trial run. Only its passenger hears of it. */
export interface DemoEvent {
  type: 'demo-ride-event';
  event: RideEvent;
}

export interface FareEvent {
  type: 'fare-raised' | 'fare-answered';
  charge: Charge;
}

export type JourneyEvent =
  /** Anything that the driver's screens show of it. */
  { type: 'journey-changed'; unit: Unit } | { type: 'ride-offered'; unit: Unit; ride: Ride };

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
  /** An hour before the ride that a driver has promised. */
  | { type: 'promise-due'; reservation: Reservation; driverId: string }
  /** Its passenger is ready, and can't begin because of the driver. */
  | { type: 'promise-missed'; reservation: Reservation; driverId: string; why: Obstacle }
  | { type: 'reservation-news'; reservation: Reservation; message: string }
  /** The driver who had promised to come doesn't yet: others are asked, too. They are told, if named. */
  | { type: 'reservation-opened'; reservation: Reservation; why: Absence; driverId: string | null }
  /** Another driver fetches the passenger than this one, who had promised to. */
  | { type: 'reservation-passed-on'; reservation: Reservation; driverId: string }
  /** By their passenger, all at once; this driver had promised to come. */
  | { type: 'reservations-cancelled'; driverId: string; reservations: readonly Reservation[] };

export type RideEvent =
  | { type: 'ride-matched'; ride: Ride; unit: Unit }
  | { type: 'ride-changed'; ride: Ride }
  /** Its payment has arrived, whoever confirmed it. */
  | { type: 'ride-paid'; ride: Ride }
  | { type: 'vehicle-near' | 'vehicle-arrived' | 'ride-completed' | 'ride-expired'; ride: Ride }
  /** Money came back to the passenger's balance. */
  | { type: 'ride-refunded'; ride: Ride; cents: number }
  /** Something that the driver must decide. */
  | { type: 'passenger-asks'; ride: Ride; message: string }
  | { type: 'ride-cancelled'; ride: Ride; reason: string };

export interface TicketEvent {
  type: 'ticket-answered';
  ticket: Ticket;
  message: TicketMessage;
}

export type TrackingEvent =
  /** The unit that somebody marked has come close. */
  | { type: 'unit-near'; accountId: string; unit: Unit }
  /** A vehicle that suits somebody who waits for the next one. */
  | { type: 'unit-approaching'; accountId: string; unit: Unit; minutes: number };

export interface UnitEvent {
  type: 'unit-moved';
  unit: Unit;
  fix: Fix;
}
