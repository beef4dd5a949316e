import type { Coordinates } from '@/domain/coordinates';
import { activeStopNotice } from '@/domain/stopNotices';
import { regionForPath } from '@/passenger/maps/mapRegions';
import { decodeRoutePolyline } from '@/passenger/maps/routePolylines';

import {
  isAtMeetingPoint,
  isWalking,
  metersToMeetingPoint,
  passengerPointOf,
  rideStage,
} from '../live/figures';
import type { LiveRideState } from '../live/state';
import { finiteLatLng, regionFor, regionForPoints, safeMapRegion } from '../places';
import type { PlanState } from '../plan/state';
import { meetingPointOf, vehiclePointOf } from '../rideFacts';
import { isAboardStage, isPickupStage, type PlannerStage } from '../stage';
import { stagePillText } from '../walk/stageTexts';

/** What the planner's map shows: the plan or, if there is one, the passenger's ride. */

export type MappedPlan = Pick<
  PlanState,
  'stage' | 'step' | 'origin' | 'destination' | 'route' | 'quote' | 'params'
>;
export type MappedRide = Pick<
  LiveRideState,
  'ride' | 'fix' | 'walk' | 'walkMapIsFree' | 'eta' | 'tripRoute'
>;

export const shownStage = (plan: MappedPlan, live: MappedRide): PlannerStage =>
  live.ride ? rideStage(live) : plan.stage;

const isLine = (path: readonly Coordinates[]) => path.length > 1;

export function plannerMap(plan: MappedPlan, live: MappedRide) {
  const { destination, route, quote, params } = plan;
  const { ride, walk, eta, tripRoute, walkMapIsFree } = live;
  const stage = shownStage(plan, live);
  const isAboard = isAboardStage(stage);
  const awaitsPickup = isPickupStage(stage);
  const walks = isWalking(live);
  const isThere = isAtMeetingPoint(live);
  const passenger = passengerPointOf(live) ?? plan.origin;
  const meetingPoint = meetingPointOf(ride);
  const vehicle = vehiclePointOf(ride);
  const isFlexible = params.quickFlexible || Boolean(ride?.quickTarget?.flexibleDropoff);

  const path =
    [
      isAboard ? tripRoute?.overviewPolyline : undefined,
      quote?.compatibleRoute?.polyline,
      route?.overviewPolyline,
    ]
      .map(decodeRoutePolyline)
      .find(isLine) ?? [];

  function region() {
    if (walks && !walkMapIsFree) {
      return { ...passenger, latitudeDelta: 0.0048, longitudeDelta: 0.0048 };
    }
    if (awaitsPickup && vehicle) {
      return regionForPoints([passenger, meetingPoint, vehicle], passenger);
    }
    const center = (isAboard && vehicle) || passenger;
    return isLine(path) ? regionForPath(path, center) : regionFor(center, destination);
  }

  const isUnderWay = stage === 'SEARCHING' || awaitsPickup || isAboard;
  const endsOnCorridor = ride?.arrivalMode !== 'DIRECT_DESTINATION' && !isFlexible && isUnderWay;
  const stop = ride?.quickTarget?.stopRequest;
  return {
    region: safeMapRegion(region()),
    /** Whether the map follows the walking passenger. It does until they want to look around. */
    isLed: walks && !walkMapIsFree,
    path,
    walkPath: awaitsPickup ? decodeRoutePolyline(walk.route?.overviewPolyline) : [],
    walks,
    isThere,
    origin: isAboard ? null : passenger,
    destination: isFlexible ? null : destination,
    pickup: stage === 'SEARCHING' || awaitsPickup ? meetingPoint : null,
    dropoff: endsOnCorridor
      ? finiteLatLng(ride?.corridorDropoffLat, ride?.corridorDropoffLng)
      : null,
    stop: activeStopNotice(stop) ? finiteLatLng(stop.point?.lat, stop.point?.lng) : null,
    unit: vehicle && ride?.matchedJourney ? ride.matchedJourney.unit : null,
    lacksVehicle: awaitsPickup && Boolean(ride?.matchedJourney) && !vehicle,
    pill: stagePillText({
      stage,
      ride,
      isWalking: walks,
      isAtMeetingPoint: isThere,
      eta,
      metersToMeetingPoint: metersToMeetingPoint(live),
      walkingRoute: walk.route,
      inTripRoute: tripRoute,
      routeCode: quote?.compatibleRoute?.code,
      drivingRoute: route,
    }),
  };
}

export type PlannerMapView = ReturnType<typeof plannerMap>;
