import { accountNews } from './accounts/accountNews';
import { demoNews } from './demo/demoNews';
import type { WorldEvent } from './events';
import { fareNews } from './fares/fareNews';
import { journeyNews } from './journeys/journeyNews';
import { orderNews } from './orders/orderNews';
import type { Messenger } from './push/messenger';
import type { News } from './push/news';
import { referralNews } from './referrals/referralNews';
import { reservationNews } from './reservations/reservationNews';
import { rideNews } from './rides/rideNews';
import { ticketNews } from './support/ticketNews';
import { trackingNews } from './tracking/trackingNews';
import { unitNews } from './units/unitNews';

const NEWS: News<WorldEvent> = {
  ...accountNews,
  ...demoNews,
  ...fareNews,
  ...journeyNews,
  ...orderNews,
  ...referralNews,
  ...reservationNews,
  ...rideNews,
  ...trackingNews,
  ...ticketNews,
  ...unitNews,
};

/** Turns an event of the town into live updates and notifications. */
export function announce(messenger: Messenger, event: WorldEvent): void {
  const tell = NEWS[event.type] as (messenger: Messenger, event: WorldEvent) => void;
  tell(messenger, event);
}
