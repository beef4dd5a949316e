import type { ReactNode } from 'react';
import { useWindowDimensions } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { keepLast } from '@/core/tools/keepLast';
import { decodeRoutePolyline } from '@/passenger/maps/routePolylines';

import RideLiveTracking from '../../map/RideLiveTracking';
import { meetingPointOf } from '../../rideFacts';
import { isAboardStage } from '../../stage';
import { formatWalkingDistance, walkingInstruction } from '../../walk/navigation';
import {
  isAtMeetingPoint,
  isDriverWaiting,
  isPickupMissed,
  isVehicleSeen,
  isWalking,
  mayBeAtMeetingPoint,
  metersToMeetingPoint,
  originOf,
  owesStop,
  passengerPointOf,
  rideStage,
  silentSince,
  stopPointOf,
} from '../figures';
import { useRide } from '../rideContext';
import type { LiveRideState } from '../state';

/** What the planner knew when the ride was requested. */
export interface PlannedRoute {
  routeId?: string;
  routeLabel?: string;
  polyline?: string;
  driverName?: string;
  unitCode?: string;
}

const assignedUnit = keepLast((ride: LiveRideState['ride']) => {
  const journey = ride?.matchedJourney;
  if (!journey?.unit?.id) return undefined;
  const { id, lat, lng, lastSeenAt, heading, code } = journey.unit;
  return {
    id,
    journeyId: journey.id,
    lat,
    lng,
    lastSeenAt,
    heading,
    code,
    driverName: journey.driver?.user?.name,
    seatsAvailable: journey.seatsAvailable,
    targetZoneId: journey.targetZone?.id,
    toward: journey.targetZone?.name,
    officialPolyline: journey.officialRoutePolyline,
    officialColor: journey.officialRouteColor,
  };
});

const walkPath = keepLast((line: string | undefined) => decodeRoutePolyline(line));

/** When the vehicle should reach the meeting point. Undefined if the estimate can't be trusted. */
function arrivalOf(state: LiveRideState) {
  const { ride, eta } = state;
  const isOurs =
    eta?.arrival.rideId === ride?.id && eta?.arrival.journeyId === ride?.matchedJourney?.id;
  const isKnown =
    isOurs &&
    isVehicleSeen(state) &&
    !isPickupMissed(state) &&
    rideStage(state) !== 'DRIVER_ARRIVED';
  return isKnown ? eta?.arrival : undefined;
}

/**
 * Where the map shows the passenger. Null if that could tell them wrongly that they are at the
 * meeting point.
 */
export function shownPassenger(state: Pick<LiveRideState, 'ride' | 'fix'>) {
  if (mayBeAtMeetingPoint(state)) return null;
  return isWalking(state) ? passengerPointOf(state) : originOf(state.ride);
}

/** What the passenger should do next, in a few words. */
function instructionOf(state: LiveRideState): string | undefined {
  if (owesStop(state)) return 'En trayecto · avisa tu parada';
  if (!isWalking(state) || mayBeAtMeetingPoint(state)) return undefined;
  const isThere = isAtMeetingPoint(state);
  // The panel's header already says that waiting here may be of no use.
  if (isThere && (isPickupMissed(state) || silentSince(state))) return undefined;
  const next = walkingInstruction(state.walk.route, metersToMeetingPoint(state), isThere);
  return `${next.text} · ${isThere ? 'Espera aquí' : formatWalkingDistance(next.meters)}`;
}

interface Props {
  planned: PlannedRoute;
  /** Shown on top of the map. */
  children: ReactNode;
}

/** The ride's vehicles, and the passenger's walk to the meeting point. */
export function LiveMap({ planned, children }: Props) {
  const { height } = useWindowDimensions();
  const { top, bottom } = useSafeAreaInsets();
  const free = height - top - bottom;
  const ride = useRide((state) => state.ride);
  const stage = useRide(rideStage);
  const walking = useRide(isWalking);
  const isWaitedFor = useRide(isDriverWaiting);
  const passenger = useRide(shownPassenger);
  const path = useRide((state) =>
    isWalking(state) ? walkPath(state.walk.route?.overviewPolyline) : undefined,
  );
  const instruction = useRide(instructionOf);
  const stop = useRide((state) => stopPointOf(state.ride));
  const arrival = useRide(arrivalOf);
  const etaMinutes = useRide((state) => state.eta?.minutes);
  const origin = useRide((state) => originOf(state.ride));
  const pickup = useRide((state) => meetingPointOf(state.ride));
  if (!ride || !origin) return null;

  const isSearching = stage === 'SEARCHING';
  const share = Math.round(free * (isSearching ? 0.58 : 0.5));
  const { quickTarget, matchedJourney } = ride;
  return (
    <RideLiveTracking
      key={ride.id}
      requestId={ride.id}
      mapHeight={Math.max(220, Math.min(isSearching ? 520 : 470, share))}
      aboard={isAboardStage(stage)}
      walkingMotion={walking}
      passengerPoint={passenger}
      walkPath={path}
      stopPoint={stop ?? undefined}
      instruction={instruction}
      officialColor={matchedJourney?.officialRouteColor}
      corridorPolyline={matchedJourney?.officialRoutePolyline || planned.polyline}
      routeLabel={planned.routeLabel}
      directedName={planned.driverName}
      directedCode={planned.unitCode}
      origin={origin}
      pickup={pickup ?? undefined}
      routeId={quickTarget?.routeId || planned.routeId}
      targetZoneId={quickTarget?.targetZoneId || undefined}
      simulationAuthorized={ride.demo === true}
      simulation={ride.demo ? { units: ride.demoUnits ?? [] } : undefined}
      directedId={isSearching && quickTarget?.automaticSelection ? undefined : quickTarget?.unitId}
      assigned={assignedUnit(ride)}
      etaMinutes={etaMinutes}
      arrivalDeadline={arrival?.deadline}
      arrivalSampledAt={arrival?.sampledAt}
      pickupArrived={isWaitedFor}
    >
      {children}
    </RideLiveTracking>
  );
}
