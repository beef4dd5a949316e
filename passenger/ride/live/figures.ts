import { objectRows } from '@/core/tools/rows';
import { mediaUrl } from '@/core/ui/mediaUrl';
import { type Coordinates, metersBetween } from '@/domain/coordinates';
import type { RideRequest } from '@/domain/rides';
import { activeStopNotice } from '@/domain/stopNotices';

import { vehicleIdentityText } from '../map/vehicleIdentityText';
import { finiteLatLng } from '../places';
import {
  hasMissedPickup,
  isVehicleFresh,
  meetingPointOf,
  tellsStop,
  vehicleSilentSince,
  walksToPickup,
} from '../rideFacts';
import { stageForRide } from '../stage';
import { isAboardStage, type PlannerStage } from '../stage';
import { PICKUP_ARRIVAL_METERS } from '../walk/navigation';
import type { LiveRideState } from './state';

/**
 * What the screens of a live ride derive from its state. The functions accept records with missing
 * fields.
 */

type Of<Keys extends keyof LiveRideState> = Pick<LiveRideState, Keys>;
type Ride = RideRequest | null;

export const rideStage = ({ ride }: Of<'ride'>): PlannerStage =>
  ride ? stageForRide(ride) : 'PLANNING';

export const originOf = (ride: Ride) => finiteLatLng(ride?.originLat, ride?.originLng);
const destinationOf = (ride: Ride) => finiteLatLng(ride?.destinationLat, ride?.destinationLng);
/**
 * Whether the passenger meets the vehicle on foot. This stays true at the meeting point, until they
 * board.
 */
export const isWalking = ({ ride }: Of<'ride'>): boolean =>
  walksToPickup(ride, rideStage({ ride }));

/** Whether the vehicle's last position is recent enough to count as its current one. */
export const isVehicleSeen = ({ ride, nowMs }: Of<'ride' | 'nowMs'>) => isVehicleFresh(ride, nowMs);

/** The phone's last good position since the passenger began to wait for this ride. */
const phonePointOf = ({ ride, fix }: Of<'ride' | 'fix'>): Coordinates | null =>
  fix && fix.rideId === ride?.id ? fix.point : null;

/** Where the passenger is or, without a position of their phone, the ride's origin. */
export const passengerPointOf = (state: Of<'ride' | 'fix'>): Coordinates | null =>
  phonePointOf(state) ?? originOf(state.ride);

export function metersToMeetingPoint(state: Of<'ride' | 'fix'>): number {
  const [own, meeting] = [passengerPointOf(state), meetingPointOf(state.ride)];
  return own && meeting ? metersBetween(own, meeting) : 0;
}

const isBesideMeetingPoint = (state: Of<'ride' | 'fix'>): boolean =>
  isWalking(state) &&
  passengerPointOf(state) !== null &&
  metersToMeetingPoint(state) <= PICKUP_ARRIVAL_METERS;

export const isAtMeetingPoint = (state: Of<'ride' | 'fix'>): boolean =>
  phonePointOf(state) !== null && isBesideMeetingPoint(state);

/**
 * Whether the ride starts at its meeting point, but the phone hasn't told whether the passenger is
 * there. They may have chosen the start on the map and still be at home.
 */
export const mayBeAtMeetingPoint = (state: Of<'ride' | 'fix'>): boolean =>
  phonePointOf(state) === null && isBesideMeetingPoint(state);

export function stopOf(ride: Ride, type: 'PICKUP' | 'DROPOFF') {
  const stops = objectRows<{ type?: string; label?: string }>(ride?.matchedJourney?.stops);
  return stops.find((stop) => stop.type === type);
}

/**
 * Where the passenger gets off, once they are aboard. Null with a free drop-off, since the
 * passenger names the stop on the way.
 */
export function tripTargetOf(ride: Ride): Coordinates | null {
  if (!ride || !isAboardStage(stageForRide(ride)) || ride.quickTarget?.flexibleDropoff) return null;
  const onCorridor =
    ride.arrivalMode === 'DIRECT_DESTINATION'
      ? null
      : finiteLatLng(ride.corridorDropoffLat, ride.corridorDropoffLng);
  return onCorridor ?? destinationOf(ride);
}

/** A stop that the passenger has asked for takes precedence over the agreed one. */
export function stopPointOf(ride: Ride): Coordinates | null {
  const notice = ride?.quickTarget?.stopRequest;
  const asked =
    notice && activeStopNotice(notice) && finiteLatLng(notice.point?.lat, notice.point?.lng);
  return asked || tripTargetOf(ride);
}

/** Whether the passenger still has to tell the driver where to stop. */
export const owesStop = ({ ride }: Of<'ride'>): boolean =>
  tellsStop(ride) && !activeStopNotice(ride?.quickTarget?.stopRequest);

/**
 * Whether the live view fills the screen. It can't draw a ride without an origin, except a
 * completed one, which needs no map.
 */
export const showsLiveView = ({ ride }: Of<'ride'>): boolean =>
  Boolean(ride?.id) &&
  (rideStage({ ride }) === 'COMPLETED' ||
    (originOf(ride) !== null && rideStage({ ride }) !== 'READY'));

export const isPickupMissed = ({ ride }: Of<'ride'>) => hasMissedPickup(ride);

/**
 * Whether the driver is waiting for the passenger. The phase alone doesn't tell, since it stays the
 * same when they drive on without the passenger.
 */
export const isDriverWaiting = ({ ride }: Of<'ride'>): boolean =>
  rideStage({ ride }) === 'DRIVER_ARRIVED' && !hasMissedPickup(ride);

/**
 * When the vehicle fell silent. This is measured up to the latest record of the ride, since a phone
 * without a connection can't tell whether the vehicle is silent.
 */
export const silentSince = ({ ride, toldAt }: Of<'ride' | 'toldAt'>) =>
  vehicleSilentSince(ride, toldAt);

export function secondsUntil(time: string | undefined, nowMs: number): number | null {
  const end = Date.parse(time ?? '');
  return Number.isFinite(end) ? Math.max(0, Math.ceil((end - nowMs) / 1000)) : null;
}

/** How much longer the search lasts. */
export const searchSeconds = ({ ride, nowMs }: Of<'ride' | 'nowMs'>): number | null =>
  secondsUntil(ride?.expiresAt, nowMs);

export const minutesAndSeconds = (seconds: number) =>
  `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;

/** How much longer the driver waits. */
export function pickupWait({ ride, nowMs }: Of<'ride' | 'nowMs'>) {
  const seconds = secondsUntil(ride?.pickupWaitExpiresAt, nowMs);
  return { seconds, text: seconds === null ? 'Por confirmar' : minutesAndSeconds(seconds) };
}

export function vehicleOf(ride: Ride) {
  const unit = ride?.matchedJourney?.unit;
  return { ...vehicleIdentityText(unit), photo: mediaUrl(unit?.vehiclePhotoUrl) };
}

export const driverPhoneOf = (ride: Ride) =>
  (ride?.matchedJourney?.driver?.user?.phone ?? '').trim();

/** The call for help during this ride. One from an earlier ride doesn't count. */
export const sosOf = ({ ride, sos }: Of<'ride' | 'sos'>) =>
  sos && sos.rideId === ride?.id ? sos : null;

/**
 * Whether to say in a dialog that the ride is paid. This waits until no other dialog is open. Until
 * then, the message bar on the map says it.
 */
export const showsPaidDialog = (
  state: Of<'paidNoticeIsWanted' | 'isSeen' | 'ride' | 'dialogs' | 'arrivalIsShown'>,
): boolean =>
  state.paidNoticeIsWanted &&
  state.isSeen &&
  state.ride !== null &&
  state.dialogs.length === 0 &&
  !state.arrivalIsShown;

/**
 * Whether to offer "cancel and search for another vehicle". The new search needs this ride's
 * trayecto and direction.
 */
export function canSearchAgain({ ride }: Of<'ride'>): boolean {
  const target = ride?.quickTarget;
  return Boolean(
    !ride?.demo &&
    target?.flexibleDropoff &&
    target.routeId &&
    target.targetZoneId &&
    (ride?.status === 'SEARCHING' || ride?.status === 'MATCHED'),
  );
}

export const canCancel = ({ ride }: Of<'ride'>): boolean => {
  const stage = rideStage({ ride });
  return ride !== null && stage !== 'COMPLETED' && !isAboardStage(stage);
};
