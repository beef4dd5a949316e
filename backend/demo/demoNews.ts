import type { News } from '../push/news';
import { rideNews } from '../rides/rideNews';
import type { RideEvent } from '../rides/rideNews';

/** What happens to a ride of a trial run. Only its passenger hears of it. */
export interface DemoEvent {
  type: 'demo-ride-event';
  event: RideEvent;
}

export const demoNews: News<DemoEvent> = {
  'demo-ride-event': (messenger, { event }) => {
    const tell = rideNews[event.type] as (to: typeof messenger, what: RideEvent) => void;
    tell(messenger, event);
  },
};
