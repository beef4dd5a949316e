import { distanceMeters } from '@/domain/geometry';
import type { RidePayment } from '@/domain/payments';
import { dialled } from '@/domain/phones';
import type { MatchedJourney, QuickTarget, RideRequest } from '@/domain/rides';

import type { Account } from '../accounts/account';
import { iso, isoOrNull } from '../clock';
import { demoUnits, demoZoneId } from '../demo/demoFleet';
import { vehiclePhotoOf } from '../drivers/applications';
import { usd, ves } from '../ledger/money';
import { pictureUrl } from '../pictures/pictures';
import { sightOf } from '../tracking/sight';
import { lastSeen } from '../units/lastSeen';
import type { Unit } from '../units/unit';
import type { World } from '../world';
import { directionOfRide, isFlexible, totalCents } from './ride';
import type { Ride } from './ride';
import { waitEndsAt } from './rides';

/** A ride as its passenger sees it. */
export function rideRecord(world: World, ride: Ride, origin: string): RideRequest {
  const { meetingPoint, corridorDropoff, destination, partySize } = ride;
  const unit = world.units.get(ride.unitId);
  const driver = unit && world.accounts.get(unit.driverId);
  const waitEnd = waitEndsAt(ride);
  return {
    id: ride.id,
    status: ride.status,
    ridePhase: ride.phase,
    demo: ride.trial !== undefined,
    ...(ride.trial && {
      presentation: ride.trial.presentation,
      demoUnits: ride.endedAt ? [] : demoUnits(world, meetingPoint),
    }),
    ...(ride.quoteId && { quoteId: ride.quoteId }),
    createdAt: iso(ride.createdAt),
    expiresAt: iso(ride.expiresAt),
    ...(ride.status === 'COMPLETED' && ride.endedAt && { completedAt: iso(ride.endedAt) }),
    originLat: ride.origin.lat,
    originLng: ride.origin.lng,
    originLabel: ride.origin.label,
    destinationLat: destination.lat,
    destinationLng: destination.lng,
    destinationLabel: destination.label,
    pickupMeetingLat: meetingPoint.lat,
    pickupMeetingLng: meetingPoint.lng,
    pickupSnapDistanceMeters: Math.round(distanceMeters(ride.origin, meetingPoint)),
    corridorDropoffLat: corridorDropoff?.lat,
    corridorDropoffLng: corridorDropoff?.lng,
    arrivalMode: ride.arrivalMode,
    pickupMode: ride.pickupMode,
    pickupExperience: { mode: ride.pickupMode, meetingPoint },
    exclusiveRide: ride.exclusive,
    comfortPreference: ride.comfort,
    partySize,
    riderCount: partySize,
    passengerTripConfirmation: ride.confirmation,
    pickupPossiblyMissed: ride.isMissed,
    quickTarget: { ...targetRecord(ride), stopRequest: noticeOf(ride) },
    ...paymentRecord(ride),
    ...(ride.isFree && { freeRide: true }),
    ...(waitEnd && { pickupWaitExpiresAt: iso(waitEnd) }),
    ...(ride.boardedAt && { boardingConfirmedAt: iso(ride.boardedAt) }),
    ...(ride.driverRating && { driverRating: ride.driverRating }),
    ...(ride.endReason && { endReason: ride.endReason }),
    ...(unit && driver && { matchedJourney: matchedJourney(world, ride, unit, driver, origin) }),
  };
}

/**
 * The request to get off, as its passenger sees it. A driver who is asked again at the marked stop
 * already knows of it. Otherwise, the passenger would read there that nobody had seen it.
 */
function noticeOf({ stopRequest }: Ride): Ride['stopRequest'] {
  const isAskedThere = stopRequest?.status === 'REQUESTED' && stopRequest.isAskedAgain === false;
  return isAskedThere ? { ...stopRequest, status: 'ACKNOWLEDGED' } : stopRequest;
}

function zoneOf(ride: Ride): string {
  const direction = directionOfRide(ride);
  if (!direction) return '';
  return ride.trial ? demoZoneId(direction) : direction.zoneId;
}

export const targetRecord = (ride: Ride): QuickTarget => ({
  unitId: ride.unitId ?? ride.aimedUnitId ?? undefined,
  journeyId: ride.journeyId ?? undefined,
  routeId: ride.routeId,
  targetZoneId: zoneOf(ride),
  flexibleDropoff: isFlexible(ride),
  automaticSelection: ride.isAutomatic,
  ...(ride.isAutomatic && { automaticComfort: ride.comfort }),
  stopRequest: ride.stopRequest,
  stopChange: ride.stopChange,
  dropoffVerification: {
    reportedAt: isoOrNull(ride.dropoffReportedAt),
    suggestedAt: isoOrNull(ride.dropoffSuggestedAt),
  },
});

/** The payment, as both the passenger and the driver see it. */
export function paymentRecord(ride: Ride): RidePayment {
  const cents = totalCents(ride);
  return {
    paymentMethod: ride.paymentMethod,
    paymentStatus: ride.paymentStatus,
    paymentConfirmedAt: isoOrNull(ride.paidAt),
    fareUsd: usd(cents),
    fareUsdCents: ride.fareUsdCents,
    directExtraUsdCents: ride.extraUsdCents,
    paymentAmountVes: ves(cents, ride.exchangeRate),
    paymentExchangeRate: ride.exchangeRate,
  };
}

function matchedJourney(
  world: World,
  ride: Ride,
  unit: Unit,
  driver: Account,
  origin: string,
): MatchedJourney {
  const direction = directionOfRide(ride);
  const { id, code, plate, make, model, color } = unit;
  const fix = ride.endedAt === null ? world.fixes.get(unit.id) : ride.lastFix;
  // Without a position, show the vehicle at the beginning of its direction, where it will come
  // from.
  const place = fix ?? direction?.line[0] ?? ride.meetingPoint;
  const seenAt = ride.endedAt ?? lastSeen(world, unit)?.at ?? ride.createdAt;
  return {
    id: ride.journeyId ?? ride.id,
    seatsAvailable: sightOf(world, unit)?.seatsAvailable ?? 0,
    targetZone: { id: zoneOf(ride), name: direction?.toward ?? '' },
    officialRoutePolyline: direction?.polyline ?? '',
    officialRouteColor: direction?.trayecto.color ?? '',
    stops: [
      { type: 'PICKUP', label: ride.meetingPoint.label },
      { type: 'DROPOFF', label: ride.destination.label },
    ],
    driver: {
      id: driver.id,
      avatarUrl: pictureUrl(origin, driver.driver?.picture ?? null),
      user: { name: driver.name, phone: ride.endedAt === null ? dialled(driver.phone) : '' },
    },
    unit: {
      id,
      code,
      plate,
      make,
      model,
      color,
      vehiclePhotoUrl: pictureUrl(origin, vehiclePhotoOf(driver, unit)),
      lat: place.lat,
      lng: place.lng,
      heading: fix?.heading ?? 0,
      lastSeenAt: iso(seenAt),
    },
  };
}
