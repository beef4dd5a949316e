import type { News } from '../push/news';
import type { JourneyEvent } from './journeyEvents';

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
