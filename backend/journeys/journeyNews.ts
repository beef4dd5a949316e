import type { JourneyEvent } from '../events';
import type { News } from '../push/news';
import { publicPlaces } from '../rides/publicPlaces';
import { takeNotice } from './offers';

const SHOWN_WITHIN_MS = 4000;

export const journeyNews: News<JourneyEvent> = {
  'journey-changed': (messenger, { unit }) =>
    messenger.send(unit.driverId, 'kelto:journey:updated', { unitId: unit.id }),

  // One notice for each request: a push only when no open app has shown the offer meanwhile.
  'ride-offered': (messenger, { unit, ride }) =>
    messenger.world.clock.after(SHOWN_WITHIN_MS, () => {
      if (!takeNotice(messenger.world, unit, ride)) return;
      const { pickup, dropoff } = publicPlaces(ride);
      messenger.tellDriver(unit.driverId, 'Nueva solicitud', `${pickup.label} → ${dropoff.label}`, {
        type: 'KELTO_CANDIDATE',
        unitId: unit.id,
        requestId: ride.id,
      });
    }),
};
