import type { Account } from '../accounts/account';
import { pictureUrl } from '../pictures/pictures';
import { findTrayecto } from '../town/trayectos';
import type { Unit } from '../units/unit';
import type { World } from '../world';
import type { Ride } from './ride';
import { PICKUP_WAIT_MS } from './rides';

const iso = (time: number | null) => time && new Date(time).toISOString();

/** A ride as its passenger sees it. */
export function rideRecord(world: World, ride: Ride, origin: string) {
  const { meetingPoint, corridorDropoff, destination, partySize } = ride;
  const unit = ride.unitId ? world.units.get(ride.unitId) : undefined;
  const driver = unit && world.accounts.get(unit.driverId);
  return {
    id: ride.id,
    status: ride.status,
    ridePhase: ride.phase,
    demo: false,
    createdAt: iso(ride.createdAt),
    expiresAt: iso(ride.expiresAt),
    ...(ride.status === 'COMPLETED' && { completedAt: iso(ride.endedAt) }),
    originLat: ride.origin.lat,
    originLng: ride.origin.lng,
    originLabel: ride.origin.label,
    destinationLat: destination.lat,
    destinationLng: destination.lng,
    destinationLabel: destination.label,
    pickupMeetingLat: meetingPoint.lat,
    pickupMeetingLng: meetingPoint.lng,
    corridorDropoffLat: corridorDropoff?.lat,
    corridorDropoffLng: corridorDropoff?.lng,
    arrivalMode: ride.arrivalMode,
    pickupMode: ride.pickupMode,
    pickupExperience: { mode: ride.pickupMode, meetingPoint },
    exclusiveRide: ride.exclusive,
    comfortPreference: ride.comfort,
    partySize,
    riderCount: partySize,
    quickTarget: {
      unitId: ride.unitId ?? undefined,
      routeId: ride.routeId,
      flexibleDropoff: destination.lat === undefined,
      stopRequest: null,
      stopChange: null,
      dropoffVerification: { reportedAt: null, suggestedAt: null },
    },
    ...paymentFields(ride),
    ...(ride.arrivedAt && { pickupWaitExpiresAt: iso(ride.arrivedAt + PICKUP_WAIT_MS) }),
    ...(ride.boardedAt && { boardingConfirmedAt: iso(ride.boardedAt) }),
    ...(unit && driver && { matchedJourney: matchedJourney(world, ride, unit, driver, origin) }),
  };
}

function paymentFields(ride: Ride) {
  const cents = ride.fareUsdCents + ride.extraUsdCents;
  return {
    paymentMethod: ride.paymentMethod,
    paymentStatus: ride.paymentStatus,
    paymentConfirmedAt: iso(ride.paidAt),
    fareUsd: cents / 100,
    fareUsdCents: ride.fareUsdCents,
    directExtraUsdCents: ride.extraUsdCents,
    paymentAmountVes: Math.round(cents * ride.exchangeRate) / 100,
    paymentExchangeRate: ride.exchangeRate,
  };
}

function matchedJourney(world: World, ride: Ride, unit: Unit, driver: Account, origin: string) {
  const trayecto = findTrayecto(ride.routeId);
  const { id, code, plate, make, model, color } = unit;
  const fix = world.fixes.get(unit.id);
  return {
    officialRoutePolyline: trayecto?.polyline,
    officialRouteColor: trayecto?.color,
    stops: [
      { type: 'PICKUP', label: ride.meetingPoint.label },
      { type: 'DROPOFF', label: ride.destination.label },
    ],
    driver: {
      id: driver.id,
      avatarUrl: pictureUrl(origin, driver.driver?.picture ?? null),
      user: { name: driver.name, phone: driver.phone },
    },
    unit: {
      id,
      code,
      plate,
      make,
      model,
      color,
      ...(fix && { lat: fix.lat, lng: fix.lng, heading: fix.heading, lastSeenAt: iso(fix.at) }),
    },
  };
}
