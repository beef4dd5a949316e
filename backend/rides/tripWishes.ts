import type { Point } from '@/domain/geometry';
import type { StopNotice } from '@/domain/rides';
import { activeStopNotice } from '@/domain/stopNotices';

import { notNow } from '../refusal';
import { nextPass, placeOnLine, withAlong } from '../town/onLine';
import type { OnLine } from '../town/onLine';
import type { World } from '../world';
import { isOnDetour } from './detour';
import { passengerName } from './passengerName';
import { awayFromDropoff, directionOfRide, isFlexible, totalCents } from './ride';
import type { Ride } from './ride';
import { mustCost } from './rideMoney';

/** What passengers ask for and report during a ride, and how they rate it afterwards. */

const STOP_METERS = 60;

export const GONE_BY = 'Tu Kelto ya pasó por ese punto. Elige otro más adelante.';
export const CHANGED = 'El viaje cambió. Actualiza la pantalla.';

export function mustBeAboard(ride: Ride): void {
  if (ride.status !== 'PICKED_UP') throw notNow(CHANGED);
}

export function mustRideFreely(ride: Ride): void {
  mustBeAboard(ride);
  if (!isFlexible(ride)) throw notNow('Este viaje tiene una bajada fija.');
}

interface Statement {
  kind: 'PAYMENT' | 'ARRIVAL';
  answer: boolean;
  expectedTotalCents: number | null;
}

/**
 * Notes what the passenger says about the payment or the arrival. This never marks a ride as paid,
 * because only the driver can confirm that they have the money.
 */
export function stateTrip(world: World, ride: Ride, statement: Statement): void {
  const { kind, answer, expectedTotalCents } = statement;
  const at = world.clock.now();
  mustCost(ride, expectedTotalCents);
  if (kind === 'ARRIVAL') {
    if (ride.status !== 'COMPLETED') mustBeAboard(ride);
    world.rides.update(ride, {
      confirmation: { ...ride.confirmation, arrival: { answer: true, at } },
    });
    return;
  }
  mustBeAboard(ride);
  const payment = { answer, at, totalCents: totalCents(ride), method: ride.paymentMethod };
  world.rides.update(ride, { confirmation: { ...ride.confirmation, payment } });
}

/**
 * Cancels an open request for another drop-off when the passenger gets off on the way, or asks for
 * a stop there. Otherwise, the driver could still accept the request, and the passenger would be
 * charged.
 */
const withoutOpenDetour = ({ stopChange }: Ride): Partial<Pick<Ride, 'stopChange'>> =>
  stopChange?.status === 'REQUESTED' ? { stopChange: { ...stopChange, status: 'CANCELLED' } } : {};

/** The passenger reports that they got off. The driver still has to end the ride. */
export function reportDropoff(world: World, ride: Ride): number {
  if (ride.dropoffReportedAt) return ride.dropoffReportedAt;
  mustRideFreely(ride);
  const now = world.clock.now();
  world.rides.update(ride, {
    ...withoutOpenDetour(ride),
    dropoffReportedAt: now,
    lastFix: world.fixes.get(ride.unitId ?? ''),
  });
  return now;
}

interface StopWish {
  noticeId: string;
  mode: StopNotice['mode'];
  point?: Point;
}

export function askForStop(world: World, ride: Ride, wish: StopWish): StopNotice {
  const { noticeId: id, mode } = wish;
  if (ride.stopRequest?.id === id) return ride.stopRequest;
  mustRideFreely(ride);
  const notice: StopNotice = {
    id,
    status: 'REQUESTED',
    mode,
    requestedAt: world.clock.now(),
    ...(mode === 'POINT' && { point: pointAhead(world, ride, wish.point) }),
  };
  world.rides.update(ride, {
    ...withoutOpenDetour(ride),
    ...awayFromDropoff(ride),
    stopRequest: notice,
  });
  tellOfStop(world, ride);
  return notice;
}

/** Tells the driver that the passenger wants to get off. */
export const tellOfStop = (world: World, ride: Ride): void =>
  world.raise({
    type: 'passenger-asks',
    ride,
    message: `${passengerName(world, ride)} pide una parada.`,
  });

function pointAhead(world: World, ride: Ride, point: Point | undefined) {
  const line = directionOfRide(ride)?.line ?? [];
  if (!point) throw notNow('Marca el punto en el mapa.');
  const place = stillAhead(world, ride, point);
  const { offMeters, alongMeters: along } = placeOnLine(line, place);
  if (offMeters > STOP_METERS) {
    throw notNow('Ese punto está fuera del trayecto. Elige uno sobre la línea del mapa.');
  }
  if (metersPast(world, ride, place) > 0) throw notNow(GONE_BY);
  return { lat: point.lat, lng: point.lng, along };
}

/** The place, with the next time that the vehicle passes it. */
export function stillAhead<At extends Point>(world: World, ride: Ride, place: At): At & OnLine {
  const line = directionOfRide(ride)?.line ?? [];
  return withAlong(place, nextPass(line, place, metersDriven(world, ride) ?? 0).alongMeters);
}

/**
 * How far the vehicle has come on its line. On a detour, it may be nearer to places that it hasn't
 * passed yet, so it counts as being no further than where it left the line.
 */
function metersDriven(world: World, ride: Ride): number | undefined {
  const fix = world.fixes.get(ride.unitId ?? '');
  if (!fix) return undefined;
  const { alongMeters } = placeOnLine(directionOfRide(ride)?.line ?? [], fix);
  if (!isOnDetour(world, ride, fix)) return alongMeters;
  const reached = world.journeyMoments.get(ride.journeyId ?? '')?.reachedMeters;
  return Math.min(alongMeters, reached || Infinity);
}

/**
 * How many metres the vehicle is past a place, or past the turn-off to it. Negative before it gets
 * there.
 */
export function metersPast(world: World, ride: Ride, place: OnLine): number {
  const line = directionOfRide(ride)?.line ?? [];
  return (metersDriven(world, ride) ?? -Infinity) - placeOnLine(line, place).alongMeters;
}

export function withdrawStop(world: World, ride: Ride, noticeId: string): StopNotice {
  const { stopRequest } = ride;
  if (stopRequest?.id !== noticeId) throw notNow(CHANGED);
  if (!activeStopNotice(stopRequest)) return stopRequest;
  const notice: StopNotice = { ...stopRequest, status: 'CANCELLED' };
  world.rides.update(ride, { ...awayFromDropoff(ride), stopRequest: notice });
  return notice;
}

/** A later rating replaces the first. */
export function rateDriver(world: World, ride: Ride, rating: number, comment: string): void {
  if (ride.status !== 'COMPLETED') throw notNow('Podrás calificar al terminar el viaje.');
  world.rides.update(ride, { driverRating: rating, driverComment: comment });
}
