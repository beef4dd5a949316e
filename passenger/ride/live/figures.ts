import { objectRows } from '@/core/tools/rows';
import { mediaUrl } from '@/core/ui/mediaUrl';
import { type Coordinates, metersBetween } from '@/domain/coordinates';
import type { RideRequest } from '@/domain/rides';
import { activeStopNotice } from '@/domain/stopNotices';

import { finiteLatLng } from '../places';
import {
  hasMissedPickup,
  isVehicleFresh,
  meetingPointOf,
  tellsStop,
  walksToPickup,
} from '../rideFacts';
import { stageForRide } from '../stage';
import { isAboardStage, type PlannerStage } from '../stage';
import { PICKUP_ARRIVAL_METERS } from '../walk/navigation';
import type { LiveRideState } from './state';

/** What the screens of a live ride read off its record. What is missing has the value that it means. */

type Of<Keys extends keyof LiveRideState> = Pick<LiveRideState, Keys>;
type Ride = RideRequest | null;

export const rideStage = ({ ride }: Of<'ride'>): PlannerStage =>
  ride ? stageForRide(ride) : 'PLANNING';

export const originOf = (ride: Ride) => finiteLatLng(ride?.originLat, ride?.originLng);
const destinationOf = (ride: Ride) => finiteLatLng(ride?.destinationLat, ride?.destinationLng);
/** Whether the passenger walks to a meeting point, while a vehicle comes. */
export const isWalking = ({ ride }: Of<'ride'>): boolean =>
  walksToPickup(ride, rideStage({ ride }));

/** Whether the vehicle's last place says where it is now. */
export const isVehicleSeen = ({ ride, nowMs }: Of<'ride' | 'nowMs'>) => isVehicleFresh(ride, nowMs);

/** Where the passenger is now: the last good fix of this ride's wait, else where they asked from. */
export const passengerPointOf = ({ ride, fix }: Of<'ride' | 'fix'>): Coordinates | null =>
  fix && fix.rideId === ride?.id ? fix.point : originOf(ride);

export function metersToMeetingPoint(state: Of<'ride' | 'fix'>): number {
  const [own, meeting] = [passengerPointOf(state), meetingPointOf(state.ride)];
  return own && meeting ? metersBetween(own, meeting) : 0;
}

export const isAtMeetingPoint = (state: Of<'ride' | 'fix'>): boolean =>
  isWalking(state) &&
  passengerPointOf(state) !== null &&
  metersToMeetingPoint(state) <= PICKUP_ARRIVAL_METERS;

export function stopOf(ride: Ride, type: 'PICKUP' | 'DROPOFF') {
  const stops = objectRows<{ type?: string; label?: string }>(ride?.matchedJourney?.stops);
  return stops.find((stop) => stop.type === type);
}

/** Where the trip leads; nothing with a free drop-off, which the passenger tells on the way. */
export function tripTargetOf(ride: Ride): Coordinates | null {
  if (!ride || !isAboardStage(stageForRide(ride)) || ride.quickTarget?.flexibleDropoff) return null;
  const onCorridor =
    ride.arrivalMode === 'DIRECT_DESTINATION'
      ? null
      : finiteLatLng(ride.corridorDropoffLat, ride.corridorDropoffLng);
  return onCorridor ?? destinationOf(ride);
}

/** A stop that the passenger has asked for wins over the agreed one. */
export function stopPointOf(ride: Ride): Coordinates | null {
  const notice = ride?.quickTarget?.stopRequest;
  const asked =
    notice && activeStopNotice(notice) && finiteLatLng(notice.point?.lat, notice.point?.lng);
  return asked || tripTargetOf(ride);
}

/** The driver doesn't know yet where to stop. */
export const owesStop = ({ ride }: Of<'ride'>): boolean =>
  tellsStop(ride) && !activeStopNotice(ride?.quickTarget?.stopRequest);

/** Whether the live view takes the whole screen. It can't draw a ride without a start, but it can tell its end. */
export const showsLiveView = ({ ride }: Of<'ride'>): boolean =>
  Boolean(ride?.id) &&
  (rideStage({ ride }) === 'COMPLETED' ||
    (originOf(ride) !== null && rideStage({ ride }) !== 'READY'));

export const isPickupMissed = ({ ride }: Of<'ride'>) => hasMissedPickup(ride);

/** The driver waits for the passenger. The phase stays the same when they drive on without them. */
export const isDriverWaiting = ({ ride }: Of<'ride'>): boolean =>
  rideStage({ ride }) === 'DRIVER_ARRIVED' && !hasMissedPickup(ride);

const SILENT_MS = 90_000;

/**
 * When the vehicle that somebody waits for was last heard, if that is long ago. It is measured up to the
 * service's last word: a phone without a connection knows nothing of the driver's.
 */
export function silentSince({ ride, toldAt }: Of<'ride' | 'toldAt'>): string | null {
  const seenAt = ride?.status === 'MATCHED' && ride.matchedJourney?.unit.lastSeenAt;
  return seenAt && toldAt - Date.parse(seenAt) > SILENT_MS ? seenAt : null;
}

export function secondsUntil(time: string | undefined, nowMs: number): number | null {
  const end = Date.parse(time ?? '');
  return Number.isFinite(end) ? Math.max(0, Math.ceil((end - nowMs) / 1000)) : null;
}

export const minutesAndSeconds = (seconds: number) =>
  `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;

/** How long the driver still waits. */
export function pickupWait({ ride, nowMs }: Of<'ride' | 'nowMs'>) {
  const seconds = secondsUntil(ride?.pickupWaitExpiresAt, nowMs);
  return { seconds, text: seconds === null ? 'Por confirmar' : minutesAndSeconds(seconds) };
}

const joined = (...parts: (string | undefined)[]) =>
  parts.flatMap((part) => part?.trim() || []).join(' ');

export function vehicleOf(ride: Ride) {
  const unit = ride?.matchedJourney?.unit;
  return {
    name: joined(unit?.make, unit?.model) || 'Vehículo Kelto',
    plate: (unit?.plate ?? '').trim().toUpperCase(),
    color: (unit?.color ?? '').trim(),
    photo: mediaUrl(unit?.vehiclePhotoUrl),
  };
}

export const driverPhoneOf = (ride: Ride) =>
  (ride?.matchedJourney?.driver?.user?.phone ?? '').trim();

/** The number to dial, or nothing. */
export const dialled = (phone: string) => phone.replace(/[^+\d]/g, '').replace(/^\+*$/, '');

/** The call for help of this ride; one of an earlier ride doesn't count. */
export const sosOf = ({ ride, sos }: Of<'ride' | 'sos'>) =>
  sos && sos.rideId === ride?.id ? sos : null;

/** Whether the payment's dialog shows: only without another one. Until then a line over the map tells the news. */
export const showsPaidDialog = (
  state: Of<'paidNoticeIsWanted' | 'isSeen' | 'ride' | 'dialogs' | 'arrivalIsTold'>,
): boolean =>
  state.paidNoticeIsWanted &&
  state.isSeen &&
  state.ride !== null &&
  state.dialogs.length === 0 &&
  !state.arrivalIsTold;

/** "Cancel and look for another one" needs a direction to look in. */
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
