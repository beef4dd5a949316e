import { nearestOnLine, pointAlong } from '@/domain/geometry';

import { canTakeOffers } from '../journeys/availability';
import type { Journey } from '../journeys/journey';
import { directionOf } from '../journeys/journeys';
import { placeAt } from '../maps/places';
import { plainRide } from '../rides/plainRide';
import type { Ride } from '../rides/ride';
import { cancelRide, createRide } from '../rides/rides';
import { waitMs } from '../town/townLife';
import type { Unit } from '../units/unit';
import type { World } from '../world';
import { inTurn } from './drivers';
import { freePassenger } from './passengers';

/** The requests of simulated passengers to one driver, during one journey. */
export interface Requests {
  /** How many there have been so far. */
  count: number;
  /** The last request: one ride, or the two of a pair. */
  rides: readonly Ride[];
  nextAt: number;
}

const FIRST_SECONDS = 12;
const NEXT_SECONDS = 45;
/**
 * After a pair, nobody asks for a while, so that the driver can be advised to serve the other
 * direction.
 */
const QUIET_SECONDS = 200;
const METHODS = ['CASH', 'KELTO_BALANCE', 'PAGO_MOVIL', 'USD_CASH'] as const;
const AHEAD_METERS = [350, 800, 1150, 550];
const TRIP_METERS = [1600, 2800, 1100];
/** The shortest ride that simulated passengers ask for. */
const SHORTEST_METERS = 600;

export const firstRequests = ({ clock, life }: World): Requests => ({
  count: 0,
  rides: [],
  nextAt: clock.now() + waitMs(life, FIRST_SECONDS),
});

/**
 * Simulated passengers ask the driver for rides, one after the other. Every third time, a pair asks
 * at once.
 */
export function askDriver(world: World, unit: Unit, journey: Journey, before: Requests): Requests {
  const open = before.rides.filter(({ status }) => status === 'SEARCHING');
  for (const ride of open) {
    if (journey.rejected.includes(ride.id)) cancelRide(world, ride, 'Buscó otro transporte.');
  }
  const now = world.clock.now();
  const wasPair = before.rides.length > 1;
  const isRiding = before.rides.some(({ endedAt }) => endedAt === null);
  if (open.length > 0 || (wasPair && isRiding)) {
    const pause = wasPair ? QUIET_SECONDS : NEXT_SECONDS;
    return { ...before, nextAt: now + waitMs(world.life, pause) };
  }
  if (now < before.nextAt || !canTakeOffers(world, unit)) return before;

  const { count } = before;
  const isPair = count % 4 === 2;
  const numbers = isPair ? [count, count + 1] : [count];
  const rides = numbers.flatMap((number) => request(world, unit, journey, number, isPair) ?? []);
  return { ...before, rides, count: count + rides.length };
}

function request(
  world: World,
  unit: Unit,
  journey: Journey,
  number: number,
  isPair: boolean,
): Ride | undefined {
  const direction = directionOf(journey);
  const { line, lengthMeters } = direction;
  const fix = world.fixes.get(unit.id);
  const along = fix ? nearestOnLine(line, fix).alongMeters : Infinity;
  const pickup = along + inTurn(AHEAD_METERS, number);
  const dropoff = Math.min(lengthMeters, pickup + inTurn(TRIP_METERS, number));
  if (dropoff - pickup < SHORTEST_METERS) return undefined;

  const isPrivate = !isPair && number % 10 === 8;
  const isFree = number % 3 === 1;
  const partySize = isPair ? 1 : 1 + (number % 2);
  const at = (meters: number) => placeAt(pointAlong(line, meters));
  const wishes = plainRide(direction, at(pickup), at(dropoff), {
    ...(isFree && { destination: { label: 'Parada libre' }, corridorDropoff: null }),
    partySize,
    exchangeRate: world.exchangeRate,
    exclusive: isPrivate,
    aimedUnitId: number % 6 === 5 ? unit.id : null,
    paymentMethod: inTurn(METHODS, number),
  });
  return createRide(world, freePassenger(world).id, wishes);
}
