import { displayedNumber, identifiedRows } from '@/core/tools/rows';
import type { Coordinates } from '@/domain/coordinates';
import type { RideRequest } from '@/domain/rides';
import type { HomeAnswers, NearbyFlow } from '@/passenger/maps/answers';
import { validCoordinate } from '@/passenger/maps/mapRegions';

import { CHOICE_MS, type HomeChoices } from './choices';
import { homeGpsDistance } from './passengerPlace';
import type { RouteChoices, shownRoute } from './shownRoute';

/** As far as the service sends anybody to a line. */
const WALKED_METERS = 2500;

/** The line that was asked about runs nowhere within a walk. */
export function isFarFromLine({ approach }: HomeAnswers, position: Coordinates): boolean {
  const { lat: latitude, lng: longitude } = approach?.corridorAccess?.point ?? {};
  const access = validCoordinate({ latitude, longitude });
  return access !== null && homeGpsDistance(access, position) > WALKED_METERS;
}

const LEFT_METERS = 300;

/** Whether a direction was chosen elsewhere, as before a ride. */
const isFromElsewhere = (chosenAt: Coordinates | undefined, position: Coordinates): boolean =>
  chosenAt !== undefined && homeGpsDistance(chosenAt, position) > LEFT_METERS;

/**
 * Whoever has gone to another line since a direction was chosen wants to see that one. The next morning the way
 * home counts no more either: "Solicitar Kelto" would ask for it again.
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

/** At a last stop nobody gets on: whoever hasn't chosen that direction there is shown the other one. */
export function onwardDirection(
  { endsHere, route, direction, directions }: Shown,
  { direction: chosen, chosenAt, hasTurned }: HomeChoices,
  position: Coordinates,
): RouteChoices['direction'] {
  const targetZoneId = directions.find(({ id }) => id !== direction?.id)?.targetZoneId;
  const isDue = endsHere && (!chosen || hasTurned || isFromElsewhere(chosenAt, position));
  return isDue && route && targetZoneId ? { routeId: route.id, targetZoneId } : undefined;
}

/** Minutes on foot until the passenger stands where the vehicles pass. */
export const minutesToAccess = ({ access, isOutsideCorridor }: Shown): number =>
  (isOutsideCorridor && displayedNumber(access?.walkingMinutes)) || 0;

/** A ride has its own way: the home asks for that one, whatever was looked at before. */
export function rideDirection(ride: RideRequest | undefined): RouteChoices['direction'] {
  const { routeId, targetZoneId } = ride?.quickTarget ?? {};
  return routeId && targetZoneId && !ride?.demo ? { routeId, targetZoneId } : undefined;
}

/** Nobody walks who is aboard already, or is fetched at the door. */
export const withoutWalk = (shown: Shown): Shown => ({
  ...shown,
  access: undefined,
  accessPoint: null,
  isOutsideCorridor: false,
  walkingLine: [],
});

export const isRideWalked = ({ status, pickupMode }: RideRequest): boolean =>
  status !== 'PICKED_UP' && pickupMode !== 'AUTO_DETOUR';
