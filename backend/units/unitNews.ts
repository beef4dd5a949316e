import type { News } from '../push/news';
import type { UnitEvent } from './unitEvents';

export const unitNews: News<UnitEvent> = {
  'unit-moved': (messenger, { unit, fix }) => {
    const { lat, lng, heading, at } = fix;
    const place = { id: unit.id, lat, lng, heading, lastSeenAt: new Date(at).toISOString() };
    for (const ride of messenger.world.ridesAboard(unit.id)) {
      const payload = { requestId: ride.id, unit: place };
      messenger.send(ride.passengerId, 'kelto:driver:location', payload);
    }
  },
};
