import { distanceMeters } from '@/domain/geometry';
import { activeStopNotice } from '@/domain/stopNotices';

import { arriveAt } from '../journeys/stopActions';
import { answerStopChange, answerStopRequest } from '../journeys/stopChanges';
import { isOpen, stopsOf } from '../journeys/stops';
import type { Stop } from '../journeys/stops';
import { unlessRefused } from '../refusal';
import { phonesOf } from '../rides/approach';
import { directionOfRide } from '../rides/ride';
import type { Ride } from '../rides/ride';
import { owesCash } from '../rides/rideMoney';
import {
  boardPassenger,
  completeRide,
  confirmCash,
  receiveCash,
  missPassenger,
  waitEndsAt,
} from '../rides/rides';
import type { World } from '../world';
import { drive, placeOf } from './driving';
import type { Call } from './driving';
import type { Vehicle } from './vehicle';

/** How many seconds a simulated driver or passenger waits before each action. */
const SECONDS = {
  board: 15,
  pay: 10,
  getOff: 5,
  hearNotice: 3,
  stopNext: 12,
  hearReport: 6,
  acceptChange: 6,
  collect: 8,
} as const;

const WITHIN_REACH_METERS = 50;

/**
 * Runs every second for each simulated vehicle: it serves its passengers, and drives on to where it
 * is expected next.
 */
export function attend(world: World, vehicle: Vehicle): void {
  const { waits, unit } = vehicle;
  for (const ride of world.acceptedRides(unit.id)) {
    unlessRefused(() => serve(world, vehicle, ride));
  }
  const rides = world.acceptedRides(unit.id);
  if (rides.length === 0) waits.clear();

  const call = nextCall(rides);
  if (!drive(world, vehicle, call) || !call || call.stop.status === 'ARRIVED') return;
  arriveAt(world, call.stop);
}

function nextCall(rides: readonly Ride[]): (Call & { stop: Stop }) | undefined {
  return stopsOf(rides)
    .filter((stop) => isOpen(stop) && (stop.type === 'PICKUP' || stop.ride.boardedAt))
    .flatMap((stop) => {
      const direction = directionOfRide(stop.ride);
      const { stopRequest } = stop.ride;
      const isNoticed = stop.type === 'DROPOFF' && activeStopNotice(stopRequest);
      const point = (isNoticed && stopRequest.point) || undefined;
      const { lat, lng, along } = point ?? stop;
      return direction ? [{ lat, lng, along, direction, stop }] : [];
    })
    .toSorted((a, b) => Number(isStanding(b)) - Number(isStanding(a)) || a.along - b.along)[0];
}

const isStanding = ({ stop }: { stop: Stop }) => stop.status === 'ARRIVED';

function serve(world: World, vehicle: Vehicle, ride: Ride): void {
  const after = (what: keyof typeof SECONDS, isSo: boolean) =>
    vehicle.waits.isOver(`${ride.id} ${what}`, isSo, SECONDS[what]);

  // After a restart, the vehicle is somewhere else and has to come back first.
  const isThere = distanceMeters(placeOf(vehicle), ride.meetingPoint) <= WITHIN_REACH_METERS;
  if (ride.status === 'MATCHED' && ride.arrivedAt !== null && isThere) {
    const meters = metersToPassenger(world, ride);
    if (after('board', meters <= WITHIN_REACH_METERS)) boardPassenger(world, ride);
    else if (meters > WITHIN_REACH_METERS && staysAway(world, ride)) {
      missPassenger(world, ride, false);
    }
  }
  if (ride.status !== 'PICKED_UP') return;
  if (after('pay', owesCash(ride))) confirmCash(world, ride);

  const { stopRequest, stopChange } = ride;
  const isAsked = stopChange?.status === 'REQUESTED' && stopChange.expiresAt > world.clock.now();
  if (after('acceptChange', isAsked) && stopChange) decideOn(world, ride, stopChange.id);
  if (after('collect', stopChange?.surcharge?.status === 'DUE') && stopChange) {
    answerStopChange(world, ride, { proposalId: stopChange.id, decision: 'COLLECT' });
  }
  if (after('hearNotice', stopRequest?.status === 'REQUESTED') && stopRequest) {
    answerStopRequest(world, ride, { action: 'ACK', noticeId: stopRequest.id });
  }
  const wantsNext = activeStopNotice(stopRequest) && stopRequest.mode === 'NEXT';
  const isOver =
    after('stopNext', wantsNext && stopRequest.status === 'ACKNOWLEDGED') ||
    after('hearReport', ride.dropoffReportedAt !== null) ||
    after('getOff', ride.dropoffArrivedAt !== null);
  if (!isOver) return;
  receiveCash(world, ride);
  completeRide(world, ride);
}

/**
 * Accepts a new drop-off, or rejects it if it can't be paid or the vehicle has already passed it.
 */
function decideOn(world: World, ride: Ride, proposalId: string): void {
  unlessRefused(() => answerStopChange(world, ride, { proposalId, decision: 'ACCEPT' }));
  if (ride.stopChange?.status !== 'REQUESTED') return;
  answerStopChange(world, ride, { proposalId, decision: 'REJECT' });
}

/**
 * The distance between the passenger and the vehicle. The nearest of their phones counts, since
 * another one may be at home. A passenger whose phone sends no position counts as being there.
 */
function metersToPassenger(world: World, ride: Ride): number {
  const phones = phonesOf(world, ride);
  const vehicle = world.fixes.get(ride.unitId ?? '');
  if (!vehicle || phones.length === 0) return 0;
  return Math.min(...phones.map((phone) => distanceMeters(phone, vehicle)));
}

/**
 * Whether the passenger's waiting time is over. It only starts once none of their phones is moving
 * any more.
 */
function staysAway(world: World, ride: Ride): boolean {
  const phones = phonesOf(world, ride);
  const arrivedAt = Math.max(ride.arrivedAt ?? 0, ...phones.map(({ rest }) => rest.since));
  return world.clock.now() >= (waitEndsAt({ ...ride, arrivedAt }) ?? Infinity);
}
