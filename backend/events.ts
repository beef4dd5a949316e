import type { AccountEvent } from './accounts/accountNews';
import type { DemoEvent } from './demo/demoNews';
import type { FareEvent } from './fares/fareNews';
import type { JourneyEvent } from './journeys/journeyNews';
import type { OrderEvent } from './orders/orderNews';
import type { ReferralEvent } from './referrals/referralNews';
import type { ReservationEvent } from './reservations/reservationNews';
import type { RideEvent } from './rides/rideNews';
import type { TicketEvent } from './support/ticketNews';
import type { TrackingEvent } from './tracking/trackingNews';
import type { UnitEvent } from './units/unitNews';

/** All that happens in the town; each topic names its own. */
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
