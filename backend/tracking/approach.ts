import { arrivalMinutes } from '@/domain/arrival';
import type { CorridorAccess, UnitArrival } from '@/domain/corridors';
import { distanceMeters, encodePolyline } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';

import { iso } from '../clock';
import { isCreditBlocked } from '../finance/credit';
import { ENVELOPE } from '../http/server';
import { endsAt, placeOnLine } from '../town/onLine';
import { publishedRoute } from '../town/publishedRoute';
import { walkingWay, wholeMinutes } from '../town/roads';
import type { TownDirection } from '../town/trayectos';
import type { World } from '../world';
import { inOrder } from './coming';
import type { Coming } from './coming';
import { stopTimeOf } from './pace';
import { isUnsure, metersAhead, secondsTo } from './sight';
import type { Sighting } from './sight';

export const COMPATIBLE_METERS = 2500;
const OUTSIDE_METERS = 25;

interface Approach {
  direction: TownDirection;
  /** All vehicles in sight on the direction's trayecto. */
  sightings: readonly Sighting[];
  /** Where the passenger gets on or, without a ride, where they are. */
  from: Point;
  /** How the passenger walks there or, without a ride, to the line. */
  access: CorridorAccess;
  /** The vehicle that has accepted the passenger's ride, unless it has missed them. */
  ownUnitId: string | null | undefined;
}

/**
 * Writes the answer with the vehicles of a trayecto, when each of them reaches a place, and the
 * passenger's walk. Every open home asks for it from a place of its own. So the parts that are the
 * same for all are written only once, and then joined as text.
 */
export function writeApproach(world: World, approach: Approach): Buffer {
  const { direction, sightings, from, access, ownUnitId } = approach;
  const isNear = placeOnLine(direction.line, from).offMeters <= COMPATIBLE_METERS;
  const endsHere = isNear && endsAt(direction, from);
  const suitable: Coming[] = [];
  let units = '';
  // The passenger's own vehicle may come to their door, or from elsewhere than its line.
  const secondsOf = (sighting: Sighting) =>
    sighting.unit.id === ownUnitId
      ? stopTimeOf(world, sighting.unit, direction)(from, metersAhead(sighting, from))
      : secondsTo(world, sighting, from);
  for (const sighting of sightings) {
    const isThatWay = sighting.direction.id === direction.id;
    const seconds = isThatWay && !isUnsure(world, sighting) ? secondsOf(sighting) : null;
    const meters = Math.round(Math.abs(metersAhead(sighting, from)));
    const isComing = seconds !== null && isNear && !endsHere;
    // A driver who can be offered a ride has credit. Others may only be busy at a stop for a
    // moment, so check theirs.
    const canReceive =
      isComing && (sighting.isQuick || !isCreditBlocked(world, sighting.unit.driverId));
    if (canReceive && sighting.seatsAvailable > 0) suitable.push({ sighting, seconds });
    const etaMinutes = seconds === null ? null : arrivalMinutes(seconds);
    units += `${units && ','}${writtenUnit(world, sighting)},"canReceive":${canReceive}`;
    units += `,"etaMinutes":${etaMinutes},"roadDistanceMeters":${meters}}`;
  }
  const rest = {
    accessDirectionId: direction.id,
    nextUnitId: inOrder(suitable)[0]?.sighting.unit.id ?? null,
    corridorAccess: access,
    ...(endsHere && { endsHere }),
  };
  const route = writtenRoute(world, direction, sightings.length);
  return Buffer.from(
    `${ENVELOPE.begin}{"route":${route},"units":[${units}],${JSON.stringify(rest).slice(1)}${ENVELOPE.end}`,
  );
}

type FromAnywhere = Omit<UnitArrival, 'canReceive' | 'etaMinutes' | 'roadDistanceMeters'>;
const units = new WeakMap<Sighting, string>();

/**
 * A unit's record without its closing brace, so that fields which depend on the passenger's place
 * can follow.
 */
function writtenUnit(world: World, sighting: Sighting): string {
  const known = units.get(sighting);
  if (known) return known;
  const { unit, seatsAvailable, seenAt, hasAir, direction } = sighting;
  const record: FromAnywhere = {
    id: unit.id,
    code: unit.code,
    driverName: world.accounts.get(unit.driverId)?.name ?? '',
    toward: direction.toward,
    comfort: hasAir ? 'AIR' : 'NO_AIR',
    seatsAvailable,
    lastSeenAt: iso(seenAt),
  };
  const json = JSON.stringify(record).slice(0, -1);
  units.set(sighting, json);
  return json;
}

const routes = new WeakMap<World, Map<string, string>>();

function writtenRoute(world: World, { trayecto }: TownDirection, activeUnits: number): string {
  const written = routes.get(world) ?? new Map<string, string>();
  const key = `${trayecto.id} ${activeUnits} ${world.life.speed}`;
  const json =
    written.get(key) ?? JSON.stringify(publishedRoute(world.life, trayecto, activeUnits));
  routes.set(world, written.set(key, json));
  return json;
}

const accesses = new WeakMap<Point, Map<TownDirection, CorridorAccess>>();

/** How a passenger walks to the line. */
export function corridorAccess(direction: TownDirection, from: Point): CorridorAccess {
  const known = accesses.get(from) ?? new Map<TownDirection, CorridorAccess>();
  const access = known.get(direction) ?? wayToLine(direction, from);
  accesses.set(from, known.set(direction, access));
  return access;
}

const wayToLine = ({ line }: TownDirection, from: Point): CorridorAccess =>
  walkTo(placeOnLine(line, from).point, from);

export function walkTo({ lat, lng }: Point, from: Point): CorridorAccess {
  const point = { lat, lng };
  const way = walkingWay(from, point);
  const straightMeters = distanceMeters(from, point);
  return {
    outsideCorridor: straightMeters > OUTSIDE_METERS,
    point,
    walkingPolyline: encodePolyline(way.stretches.flatMap((stretch) => stretch.line)),
    walkingDistanceMeters: Math.round(way.meters),
    straightDistanceMeters: Math.round(straightMeters),
    walkingMinutes: wholeMinutes(way.seconds),
  };
}
