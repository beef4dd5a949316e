import type { WorkZone } from '@/domain/corridors';

import { othersFrom } from '../rides/aim';
import { DIRECTIONS, opposite } from '../town/trayectos';
import type { TownDirection } from '../town/trayectos';
import { interestsFor } from '../tracking/following';
import { unitsInSight } from '../tracking/sight';
import type { Unit } from '../units/unit';
import type { World } from '../world';
import { directionOf, journeyOf, momentOf, ZONE_METERS } from './journeys';

const USUAL_CAPACITY = 4;
const WAVE_MS = 20 * 60_000;
const WAVE_SEATS = 6;
const SCORE_OF_A_SEAT = 50;
const COUNT_MS = 1000;

/**
 * People in the simulated town who wait at the roadside without the app. Their number rises and
 * falls slowly, so that one direction always lacks seats and the town never stands still. Without
 * simulated passengers there are none, because a real driver wouldn't find anybody there.
 */
const atTheRoadside = (world: World, direction: TownDirection) => {
  if (!world.life.passengers) return 0;
  const turn = DIRECTIONS.indexOf(direction) / DIRECTIONS.length;
  const wave = Math.sin(2 * Math.PI * (world.clock.now() / WAVE_MS + turn));
  return Math.round(((wave + 1) / 2) * WAVE_SEATS);
};

type Demand = ReturnType<typeof countDemand>;
const counted = new WeakMap<World, Map<TownDirection, { at: number; demand: Demand }>>();

/**
 * How many seats a direction lacks, and how many vehicles serve it. This is counted at most once a
 * second, because all drivers ask for it.
 */
export function demandOf(world: World, direction: TownDirection): Demand {
  const directions = counted.get(world) ?? new Map();
  counted.set(world, directions);
  const last = directions.get(direction);
  const now = world.clock.now();
  if (last && Math.abs(now - last.at) < COUNT_MS) return last.demand;
  const demand = countDemand(world, direction);
  directions.set(direction, { at: now, demand });
  return demand;
}

/**
 * Whether the unit takes passengers in this direction, or has accepted the advice to serve it next.
 * On the way there, it still takes passengers in its current direction.
 */
function serves(world: World, unit: Unit, { id }: TownDirection): boolean {
  const journey = journeyOf(world, unit);
  if (!journey) return false;
  const current = directionOf(journey);
  const isComing = momentOf(world, journey).guidance?.status === 'REPOSITIONING';
  return current.id === id || (isComing && opposite(current)?.id === id);
}

export function countDemand(world: World, direction: TownDirection) {
  // A reserved passenger first waits for the driver who has accepted, so nobody else needs to come.
  const searching = world
    .searchingRides(direction.id)
    .filter((ride) => othersFrom(world, ride) <= world.clock.now());
  const asked = searching.reduce((sum, { partySize }) => sum + partySize, 0);
  const waitingSeats = asked + atTheRoadside(world, direction);
  const interests = interestsFor(world, direction.zoneId);
  const interestSeats = interests.reduce((sum, { seats }) => sum + seats, 0);
  const inSight = unitsInSight(world, direction.trayecto.id);
  const running = inSight.filter((sighting) => sighting.direction.id === direction.id);
  // Count only the seats of real drivers. Simulated vehicles are on the road, too, but don't take
  // the simulated passengers, for whom real drivers are needed.
  const realSeats = inSight
    .filter(({ unit }) => serves(world, unit, direction))
    .reduce((sum, { seatsAvailable }) => sum + seatsAvailable, 0);
  const availableSeatsNeeded = Math.max(0, waitingSeats + interestSeats - realSeats);
  return {
    requestCount: searching.length,
    recentRequests: searching.length,
    waitingSeats,
    interestSeats,
    interestRequests: interests.length,
    demandSeats: waitingSeats + interestSeats,
    forecastSeats: waitingSeats,
    availableSeatsNeeded,
    activeVehicles: running.length,
    availableSeats: running.reduce((sum, { seatsAvailable }) => sum + seatsAvailable, 0),
    vehiclesNeeded: Math.ceil(availableSeatsNeeded / USUAL_CAPACITY),
    averageVehicleCapacity: USUAL_CAPACITY,
    priorityScore: availableSeatsNeeded * SCORE_OF_A_SEAT,
  };
}

export const corridorId = ({ trayecto }: TownDirection): string =>
  `corredor-${trayecto.code.toLowerCase()}`;

export function workZone(world: World, direction: TownDirection): WorkZone {
  const { trayecto, zoneId, toward, from } = direction;
  const centre = direction.line.at(-1);
  const demand = demandOf(world, direction);
  const lacking = demand.availableSeatsNeeded;
  return {
    id: zoneId,
    code: zoneId.replace('zona-', '').toUpperCase(),
    city: 'Maturín',
    name: toward,
    corridorId: corridorId(direction),
    corridor: { id: corridorId(direction), name: trayecto.name },
    authorizedRouteId: trayecto.id,
    authorizedDirection: direction.direction === 'IDA' ? 'OUTBOUND' : 'RETURN',
    centerLat: centre?.lat ?? 0,
    centerLng: centre?.lng ?? 0,
    radiusMeters: ZONE_METERS,
    enabled: true,
    subtitle: `Desde ${from}`,
    recommendation: lacking > 0 ? 'Faltan puestos en este sentido.' : 'La demanda está cubierta.',
    demand: lacking === 0 ? 'LOW' : lacking < 5 ? 'NORMAL' : 'HIGH',
    ...demand,
  };
}

export const workZones = (world: World): WorkZone[] =>
  DIRECTIONS.map((direction) => workZone(world, direction));
