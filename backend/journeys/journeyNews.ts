import type { News } from '../push/news';
import type { Ride } from '../rides/ride';
import type { Unit } from '../units/unit';
import { hasFetched } from './offers';

export type JourneyEvent =
  /** Anything that the driver's screens show of it. */
  { type: 'journey-changed'; unit: Unit } | { type: 'ride-offered'; unit: Unit; ride: Ride };

const FETCHED_WITHIN_MS = 4000;

export const journeyNews: News<JourneyEvent> = {
  'journey-changed': (messenger, { unit }) =>
    messenger.send(unit.driverId, 'kelto:journey:updated', { unitId: unit.id }),

  // One notice for each request: a push only when no open app has fetched the offer meanwhile.
  'ride-offered': (messenger, { unit, ride }) =>
    messenger.world.clock.after(FETCHED_WITHIN_MS, () => {
      if (ride.status !== 'SEARCHING' || hasFetched(messenger.world, unit, ride)) return;
      messenger.tellDriver(
        unit.driverId,
        'Nueva solicitud',
        `${ride.meetingPoint.label} → ${ride.destination.label}`,
        { type: 'KELTO_CANDIDATE', unitId: unit.id },
      );
    }),
};
