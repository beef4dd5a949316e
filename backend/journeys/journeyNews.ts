import type { News } from '../push/news';
import type { Ride } from '../rides/ride';
import type { Unit } from '../units/unit';

export type JourneyEvent =
  /** Anything that the driver's screens show of it. */
  { type: 'journey-changed'; unit: Unit } | { type: 'ride-offered'; unit: Unit; ride: Ride };

export const journeyNews: News<JourneyEvent> = {
  'journey-changed': (messenger, { unit }) =>
    messenger.send(unit.driverId, 'kelto:journey:updated', { unitId: unit.id }),

  'ride-offered': (messenger, { unit, ride }) =>
    messenger.tellDriver(
      unit.driverId,
      'Nueva solicitud',
      `${ride.meetingPoint.label} → ${ride.destination.label}`,
      { type: 'KELTO_CANDIDATE', unitId: unit.id },
    ),
};
