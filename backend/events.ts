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
  /** `former` is the old address, through which a forgotten password can still be replaced for a while. */
  | { type: 'email-changed'; account: Account; former: string }
  /** What this driver earns goes to another bank account from now on. */
  | { type: 'payout-account-changed'; account: Account }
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
  /** `journey-changed`: something has changed that the driver's screens show. */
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
  /** A passenger has chosen this driver for a reserved ride; of a series it is the first one. */
  | { type: 'promise-wanted'; reservation: Reservation; driverId: string }
  /** It is an hour before a reserved ride that this driver has accepted. */
  | { type: 'promise-due'; reservation: Reservation; driverId: string }
  /** The passenger is ready, but the reserved ride can't begin because of its driver. */
  | { type: 'promise-missed'; reservation: Reservation; driverId: string; why: Obstacle }
  | { type: 'reservation-news'; reservation: Reservation; message: string }
  /** The driver who had accepted isn't coming yet, so others are asked, too. `driverId`: who is told of that. */
  | { type: 'reservation-opened'; reservation: Reservation; why: Absence; driverId: string | null }
  /** Another driver fetches the passenger, in place of this one, who had accepted the ride. */
  | { type: 'reservation-passed-on'; reservation: Reservation; driverId: string }
  /** A passenger has cancelled all these rides at once, which this driver had accepted. */
  | { type: 'reservations-cancelled'; driverId: string; reservations: readonly Reservation[] };

export type RideEvent =
  | { type: 'ride-matched'; ride: Ride; unit: Unit }
  | { type: 'ride-changed'; ride: Ride }
  /** The payment of the ride has arrived, whoever confirmed it. */
  | { type: 'ride-paid'; ride: Ride }
  | { type: 'vehicle-near' | 'vehicle-arrived' | 'dropoff-near'; ride: Ride }
  | { type: 'ride-completed' | 'ride-expired'; ride: Ride }
  /** Money came back to the passenger's balance. */
  | { type: 'ride-refunded'; ride: Ride; cents: number }
  /** The passenger asks something that the driver must decide. */
  | { type: 'passenger-asks'; ride: Ride; message: string }
  | { type: 'ride-cancelled'; ride: Ride; reason: string };

export interface TicketEvent {
  type: 'ticket-answered';
  ticket: Ticket;
  message: TicketMessage;
}

export type TrackingEvent =
  /** A unit that this passenger wants to be told of has come close. */
  | { type: 'unit-near'; accountId: string; unit: Unit }
  /** This passenger waits for the next vehicle, and one that suits them is coming. */
  | { type: 'unit-approaching'; accountId: string; direction: TownDirection; minutes: number };

export interface UnitEvent {
  type: 'unit-moved';
  unit: Unit;
  fix: Fix;
}
