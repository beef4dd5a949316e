import { arrivalMinutes } from '@/domain/arrival';
import { encodePolyline, lengthMeters, stretchOf } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';
import type { JourneyPassenger, JourneyStop, KeltoJourney } from '@/domain/journeys';
import { dialled } from '@/domain/phones';

import { iso, isoOrNull } from '../clock';
import { pictureUrl } from '../pictures/pictures';
import { detourTo } from '../rides/detour';
import type { Ride } from '../rides/ride';
import { paymentRecord, targetRecord } from '../rides/rideRecord';
import { waitEndsAt } from '../rides/rides';
import { isOffLine, placeOnLine } from '../town/onLine';
import { driveTimeOf, stopTimeOf } from '../tracking/pace';
import type { Unit } from '../units/unit';
import type { World } from '../world';
import type { Journey } from './journey';
import { directionOf, ridesOf } from './journeys';
import { navigationPlan } from './navigationPlan';
import { seatsOf, seatsToReserve } from './seats';
import { dropoffId, isOpen, pickupId, shownLabel, stopsOfUnit } from './stops';
import type { Stop } from './stops';
import { workZone } from './workZones';

/** A journey as its driver sees it. */
export function journeyRecord(
  world: World,
  unit: Unit,
  journey: Journey,
  origin: string,
): KeltoJourney {
  const direction = directionOf(journey);
  const zone = workZone(world, direction);
  const fix = world.fixes.get(unit.id);
  const stops = stopsOfUnit(world, unit, ridesOf(world, journey));
  const along = fix ? placeOnLine(direction.line, fix).alongMeters : 0;
  const way = plannedWay(direction.line, along, stops.filter(isOpen));
  const driveTime = driveTimeOf(world, unit, direction);
  const detours = stops
    .filter(({ status, isFlexible }) => status === 'PENDING' && !isFlexible)
    .reduce((sum, stop) => sum + detourTo(world.life, direction.line, stop).seconds, 0);
  const stopTime = stopTimeOf(world, unit, direction);
  const records = stops.map((stop, sequence) => {
    const metersAhead = stop.along - along;
    const seconds = isOpen(stop) ? stopTime(stop, metersAhead) : 0;
    return stopRecord(stop, sequence, { metersAhead, seconds });
  });
  return {
    id: journey.id,
    unitId: unit.id,
    status: unit.workday?.paused ? 'PAUSED' : 'ACTIVE',
    targetZoneId: zone.id,
    targetZone: zone,
    corridorId: zone.corridorId,
    corridor: zone.corridor,
    ...seatsOf(world, journey),
    passengers: ridesOf(world, journey).flatMap((ride) => {
      const pickup = records.find(({ id }) => id === pickupId(ride));
      const dropoff = records.find(({ id }) => id === dropoffId(ride));
      if (!pickup || !dropoff) return [];
      return [passengerRecord(world, journey, ride, { pickup, dropoff }, origin)];
    }),
    stops: records,
    officialRoutePolyline: direction.polyline,
    routePolyline: encodePolyline(way),
    plannedSegments: [{ polyline: encodePolyline(way) }],
    navigationPlan: navigationPlan(world, unit, journey),
    routeDistanceMeters: Math.round(lengthMeters(way)),
    routeDurationSeconds: Math.round(driveTime(direction.lengthMeters - along, detours)),
    routeSource: 'KELTO',
    // Grows with each new ride, each stop that is done or cancelled, and each arrival at an end of
    // the trayecto. It only shrinks when rides that ended hours ago are left out.
    routeVersion: journey.legs + stops.length + stops.filter((stop) => !isOpen(stop)).length,
    autoDirectionEnabled: journey.turnsByItself,
    completedLaps: Math.floor(journey.legs / 2),
    completedLegs: journey.legs,
  };
}

/** The rest of the line from the vehicle on, with the detours to stops off the line. */
function plannedWay(line: readonly Point[], from: number, stops: readonly Stop[]): Point[] {
  const way: Point[] = [];
  let along = from;
  for (const stop of stops) {
    if (stop.isFlexible) continue;
    const foot = placeOnLine(line, stop);
    if (!isOffLine(foot)) continue;
    way.push(...stretchOf(line, along, Math.max(along, foot.alongMeters)));
    way.push({ lat: stop.lat, lng: stop.lng }, foot.point);
    along = Math.max(along, foot.alongMeters);
  }
  return [...way, ...stretchOf(line, along, lengthMeters(line))];
}

function stopRecord(
  stop: Stop,
  sequence: number,
  { metersAhead, seconds }: Record<'metersAhead' | 'seconds', number>,
): JourneyStop {
  const { id, ride, type, status, lat, lng, arrivedAt, isFlexible } = stop;
  const isPickup = type === 'PICKUP';
  const waitEnd = isPickup && waitEndsAt(ride);
  return {
    id,
    requestId: ride.id,
    type,
    status,
    label: shownLabel(stop),
    lat,
    lng,
    sequence,
    arrivedAt: isoOrNull(arrivedAt),
    ...(waitEnd && { waitEndsAt: iso(waitEnd) }),
    ...(isPickup && ride.agreedAt && { agreedAt: iso(ride.agreedAt) }),
    flexibleDropoff: isFlexible,
    ...(isOpen(stop) && {
      distanceMeters: Math.abs(Math.round(metersAhead)),
      etaMinutes: arrivalMinutes(seconds),
    }),
  };
}

/**
 * The other drop-off that the passenger has asked the driver for. The passenger may also look up
 * the price of places that are nobody else's business, such as a friend's home.
 */
const requestedChange = ({ stopChange }: Ride) =>
  stopChange?.status === 'QUOTED' || stopChange?.status === 'CANCELLED' ? null : stopChange;

const PASSENGER_STATUS: Partial<Record<Ride['status'], JourneyPassenger['status']>> = {
  MATCHED: 'ASSIGNED',
  PICKED_UP: 'BOARDED',
  COMPLETED: 'DROPPED',
  NO_SHOW: 'NO_SHOW',
};

function passengerRecord(
  world: World,
  journey: Journey,
  ride: Ride,
  { pickup, dropoff }: Record<'pickup' | 'dropoff', JourneyStop>,
  origin: string,
): JourneyPassenger {
  const account = world.accounts.get(ride.passengerId);
  const name = account?.name ?? 'Usuario eliminado';
  // Driver and passenger may call each other only until the ride has ended.
  const phone = ride.endedAt === null && account ? dialled(account.phone) : '';
  const target = targetRecord(ride);
  return {
    id: `pasajero-${ride.id}`,
    requestId: ride.id,
    seats: seatsToReserve(ride, journey),
    passengerName: name,
    passengerPhone: phone,
    status: PASSENGER_STATUS[ride.status] ?? 'CANCELLED',
    paymentPickupStop: pickup,
    request: {
      id: ride.id,
      status: ride.status,
      partySize: ride.partySize,
      riderCount: ride.partySize,
      originLabel: pickup.label,
      destinationLabel: dropoff.label,
      passengerTripConfirmation: ride.confirmation,
      passenger: {
        name,
        phone,
        clientProfile: { avatarUrl: pictureUrl(origin, account?.picture ?? null) },
      },
      quickTarget: {
        flexibleDropoff: target.flexibleDropoff,
        dropoffVerification: target.dropoffVerification,
        stopRequest: target.stopRequest,
        stopChange: requestedChange(ride),
      },
      ...paymentRecord(ride),
    },
  };
}
