import { displayedNumber, identifiedRows } from '@/core/tools/rows';
import { type Coordinates, metersBetween } from '@/domain/coordinates';
import type { RideRequest } from '@/domain/rides';
import type { HomeAnswers, NearbyFlow } from '@/passenger/maps/answers';
import { validCoordinate } from '@/passenger/maps/mapRegions';
import { PICKUP_ARRIVAL_METERS } from '@/passenger/ride/walk/navigation';

import { CHOICE_MS, type HomeChoices } from './choices';
import type { RouteChoices, shownRoute } from './shownRoute';

/** The longest walk to a trayecto that the service suggests. */
const WALKED_METERS = 2500;

/** Whether the trayecto in the service's answer is too far away to walk there. */
export function isFarFromLine({ approach }: HomeAnswers, position: Coordinates): boolean {
  const { lat: latitude, lng: longitude } = approach?.corridorAccess?.point ?? {};
  const access = validCoordinate({ latitude, longitude });
  return access !== null && metersBetween(access, position) > WALKED_METERS;
}

const LEFT_METERS = 300;

/** Whether a direction was chosen in another place, for example before a ride. */
const isFromElsewhere = (chosenAt: Coordinates | undefined, position: Coordinates): boolean =>
  chosenAt !== undefined && metersBetween(chosenAt, position) > LEFT_METERS;

/**
 * Whether a chosen direction no longer counts. It ends when the passenger has moved to another
 * trayecto. After two hours, it ends wherever they have moved to. Otherwise, "Solicitar Kelto"
 * would request last evening's way home again on the next morning.
 */
export function hasLeftLine(
  { flows }: HomeAnswers,
  { direction, chosenAt, chosenSince = Infinity }: HomeChoices,
  position: Coordinates,
  isFromLine: boolean,
  now: number,
): boolean {
  if (!direction || !isFromElsewhere(chosenAt, position)) return false;
  if (now - chosenSince > CHOICE_MS) return true;
  const [nearest] = identifiedRows<NearbyFlow>(flows?.flows);
  return isFromLine || (nearest?.route !== undefined && nearest.route.id !== direction.routeId);
}

type Shown = ReturnType<typeof shownRoute>;

/**
 * The other direction, if the shown one ends where the passenger is, since nobody can get on there.
 * Undefined if they chose the shown direction in this place.
 */
export function onwardDirection(
  { endsHere, route, direction, directions }: Shown,
  { direction: chosen, chosenAt, hasTurned }: HomeChoices,
  position: Coordinates,
): RouteChoices['direction'] {
  const targetZoneId = directions.find(({ id }) => id !== direction?.id)?.targetZoneId;
  const isDue = endsHere && (!chosen || hasTurned || isFromElsewhere(chosenAt, position));
  return isDue && route && targetZoneId ? { routeId: route.id, targetZoneId } : undefined;
}

/** How many minutes the passenger has to walk to where the vehicles pass. */
export const minutesToAccess = ({ access, isOutsideCorridor }: Shown): number =>
  (isOutsideCorridor && displayedNumber(access?.walkingMinutes)) || 0;

/**
 * The direction of a ride. During the ride, the home asks for this one, whatever the passenger
 * looked at before.
 */
export function rideDirection(ride: RideRequest | undefined): RouteChoices['direction'] {
  const { routeId, targetZoneId } = ride?.quickTarget ?? {};
  return routeId && targetZoneId && !ride?.demo ? { routeId, targetZoneId } : undefined;
}

/**
 * Whether the service's answer about the walk leads to the ride's meeting point. It knows nothing of
 * the rides of trial runs.
 */
export const leadsToMeeting = (ride: RideRequest | undefined): boolean =>
  ride !== undefined && ride.status !== 'PICKED_UP' && !ride.demo;

/** Up to this distance, the passenger asked for the ride at its meeting point. */
const ASKED_THERE_METERS = 16;

/**
 * Whether the passenger has to walk to their ride's meeting point, or has already done so. Its pin
 * then stays on the map, as on the ride's own one, even if the service is asked again from there.
 */
export const walksToMeeting = (ride: RideRequest | undefined): boolean =>
  leadsToMeeting(ride) && (ride?.pickupSnapDistanceMeters ?? 0) > ASKED_THERE_METERS;

/** Where the passenger gets on: at the ride's meeting point or, without a ride, where they are. */
export function boardingPlace(ride: RideRequest | undefined, position: Coordinates): Coordinates {
  if (!ride || !leadsToMeeting(ride)) return position;
  const { pickupMeetingLat: latitude, pickupMeetingLng: longitude } = ride;
  return validCoordinate({ latitude, longitude }) ?? position;
}

/**
 * What the home shows of the walk during a ride. There is none for a passenger who is aboard or is
 * picked up at the door. At the meeting point, the distance disappears and the pin stays. Their
 * latest position decides, since the service isn't asked again for the last 60 metres.
 */
export function duringRide(
  { status, pickupMode }: RideRequest,
  shown: Shown,
  position: Coordinates,
): Shown {
  const { accessPoint } = shown;
  if (status === 'PICKED_UP' || pickupMode === 'AUTO_DETOUR') {
    const noWalk = { accessPoint: null, isOutsideCorridor: false, walkingLine: [] };
    return { ...shown, ...noWalk, access: undefined };
  }
  const isThere =
    accessPoint !== null && metersBetween(accessPoint, position) <= PICKUP_ARRIVAL_METERS;
  return isThere ? { ...shown, access: undefined } : shown;
}
