import type { AccountEvent } from './accounts/accountEvents';
import type { DemoEvent } from './demo/demoNews';
import type { FareEvent } from './fares/fareNews';
import type { JourneyEvent } from './journeys/journeyEvents';
import type { OrderEvent } from './orders/orderNews';
import type { ReferralEvent } from './referrals/referralNews';
import type { ReservationEvent } from './reservations/reservation';
import type { RideEvent } from './rides/rideEvents';
import type { TicketEvent } from './support/ticketNews';
import type { TrackingEvent } from './tracking/trackingEvents';
import type { UnitEvent } from './units/unitEvents';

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
