import type { RideRequest } from '@/domain/rides';

/** The meeting point, and the latitude `meters` north of it. */
export const MEETING_POINT = { latitude: 9.75, longitude: -63.17 };
export const north = (meters: number) => MEETING_POINT.latitude + meters / 111_195;

/** A ride whose vehicle is `meters` north of the meeting point, and was seen there at `seenAt`. */
export function matchedRide(meters: number, seenAt: number, more: Partial<RideRequest> = {}) {
  const unit = {
    id: 'u1',
    lat: north(meters),
    lng: MEETING_POINT.longitude,
    lastSeenAt: new Date(seenAt).toISOString(),
  };
  return {
    id: 'ride-1',
    status: 'MATCHED',
    pickupMode: 'WALK_TO_PICKUP',
    pickupMeetingLat: MEETING_POINT.latitude,
    pickupMeetingLng: MEETING_POINT.longitude,
    quickTarget: {},
    matchedJourney: { id: 'journey-1', unit, stops: [{ type: 'PICKUP', label: 'Av. Bolívar' }] },
    ...more,
  } as unknown as RideRequest;
}
