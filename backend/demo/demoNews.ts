import type { DemoEvent, RideEvent } from '../events';
import type { News } from '../push/news';
import { rideNews } from '../rides/rideNews';

export const demoNews: News<DemoEvent> = {
  'demo-ride-event': (messenger, { event }) => {
    const tell = rideNews[event.type] as (to: typeof messenger, what: RideEvent) => void;
    tell(messenger, event);
  },
};
