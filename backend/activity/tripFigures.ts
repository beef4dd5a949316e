import { nearestOnLine } from '@/domain/geometry';

import type { Ride } from '../rides/ride';
import { directionsOf } from '../town/trayectos';

/** Along the trayecto, from where the passenger got on to where they got off. */
export function tripKm(ride: Ride): number {
  const direction = directionsOf(ride.routeId).find((each) => each.direction === ride.direction);
  const { destination, corridorDropoff, meetingPoint } = ride;
  const line = direction?.line ?? [];
  const { lat, lng } = destination;
  const place = lat !== undefined && lng !== undefined ? { lat, lng } : line.at(-1);
  const end = corridorDropoff ?? place;
  if (!end) return 0;
  const along = (point: typeof end) => nearestOnLine(line, point).alongMeters;
  return Math.round(Math.max(0, along(end) - along(meetingPoint)) / 100) / 10;
}

export const tripMinutes = ({ boardedAt, endedAt }: Ride): number =>
  boardedAt && endedAt ? Math.round((endedAt - boardedAt) / 60_000) : 0;
