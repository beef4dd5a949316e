import { iso } from '../clock';
import type { UnitEvent } from '../events';
import type { News } from '../push/news';
import { lastSeen } from './lastSeen';

export const unitNews: News<UnitEvent> = {
  'unit-moved': (messenger, { unit, fix }) => {
    const { lat, lng, heading } = fix;
    const seenAt = lastSeen(messenger.world, unit)?.at ?? fix.at;
    const place = { id: unit.id, lat, lng, heading, lastSeenAt: iso(seenAt) };
    for (const ride of messenger.world.acceptedRides(unit.id)) {
      const payload = { requestId: ride.id, unit: place };
      messenger.send(ride.passengerId, 'kelto:driver:location', payload);
    }
  },
};
