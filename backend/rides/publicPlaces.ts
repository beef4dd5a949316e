import type { Place } from '@/domain/geometry';

import { labelOf } from '../maps/places';
import { directionOfRide, dropoffPoint } from './ride';
import type { RideWishes } from './ride';

/**
 * Where a ride begins and ends, for drivers who haven't accepted it and in what they read after it.
 * They see the town's own names of these places. What the passenger typed may be their home address,
 * or a note for their driver.
 */
export function publicPlaces(ride: Omit<RideWishes, 'paymentMethod'>): {
  pickup: Place;
  dropoff: Place;
} {
  const { meetingPoint } = ride;
  const end = dropoffPoint(ride);
  const { lat, lng } = end ?? directionOfRide(ride)?.line.at(-1) ?? meetingPoint;
  return {
    pickup: { ...meetingPoint, label: labelOf(meetingPoint) },
    dropoff: { lat, lng, label: end ? labelOf(end) : 'Parada libre' },
  };
}
