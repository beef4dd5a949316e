import { arrivalMinutes } from '@/domain/arrival';
import type { TrackedUnit } from '@/domain/corridors';
import { distanceMeters } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';

import { iso } from '../clock';
import type { Unit } from '../units/unit';
import type { World } from '../world';
import { isUnsure, secondsTo } from './sight';
import type { Sighting } from './sight';

/**
 * A unit as passengers see it. With `point`, the passenger's place, it includes how far away the
 * unit is.
 */
export const trackedUnit = (world: World, sighting: Sighting, point?: Point): TrackedUnit => ({
  ...lastingFields(lastingFacts(world, sighting)),
  ...movingFields(sighting),
  ...(point && howFar(world, sighting, point)),
});

interface Written {
  sighting: Sighting;
  facts: LastingFacts;
  lasting: string;
  json: Buffer;
}
const written = new WeakMap<Unit, Written>();

/**
 * The same as JSON, without a passenger's place. Only what has changed since the last time is
 * written again.
 */
export function writeTrackedUnit(world: World, sighting: Sighting): Written {
  const { unit } = sighting;
  const facts = lastingFacts(world, sighting);
  const known = written.get(unit);
  const isLasting = known !== undefined && isSame(known.facts, facts);
  const hasMoved = MOVING.some((key) => known?.sighting[key] !== sighting[key]);
  if (isLasting && !hasMoved) return known;
  const lasting = isLasting ? known.lasting : fieldsOf(lastingFields(facts));
  // Join the texts, since joining the records takes longer than writing them.
  const json = Buffer.from(`{${lasting},${fieldsOf(movingFields(sighting))}}`);
  const now = { sighting, facts, lasting, json };
  written.set(unit, now);
  return now;
}

const isSame = (a: LastingFacts, b: LastingFacts): boolean =>
  (Object.keys(a) as (keyof LastingFacts)[]).every((key) => a[key] === b[key]);

const fieldsOf = (record: object) => JSON.stringify(record).slice(1, -1);

type LastingFacts = ReturnType<typeof lastingFacts>;

/**
 * Everything that the lasting fields depend on. They are only written again if one of these values
 * has changed.
 */
function lastingFacts(
  { accounts }: World,
  { unit, journeyId, direction, hasAir, capacity }: Sighting,
) {
  const { id, code, plate, type, driverId } = unit;
  const driverName = accounts.get(driverId)?.name ?? '';
  return { id, journeyId, code, plate, type, driverId, driverName, capacity, direction, hasAir };
}

/** The fields that stay the same from one end of the line to the other. */
function lastingFields({ direction: way, hasAir, ...facts }: LastingFacts) {
  const { id, direction, zoneId, toward, line, polyline, trayecto } = way;
  const { id: routeId, code, name, color } = trayecto;
  const [from, to] = [line[0], line.at(-1)] as [Point, Point];
  return {
    ...facts,
    routeId,
    routeCode: code,
    routeColor: color,
    route: { id: routeId, code, name, color },
    direction,
    activeSession: { direction },
    targetZoneId: zoneId,
    toward,
    comfort: hasAir ? 'AIR' : 'NO_AIR',
    quickPath: [{ id, polyline, from, to }],
  } satisfies Partial<TrackedUnit>;
}

/** Everything that the moving fields depend on. */
const MOVING = ['fix', 'seenAt', 'signal', 'capacity', 'seatsAvailable', 'isAskable'] as const;
type Moving = Pick<Sighting, (typeof MOVING)[number]>;

/** The fields that change while a unit drives. */
export function movingFields({ fix, seenAt, signal, capacity, seatsAvailable, isAskable }: Moving) {
  const occupancy = capacity - seatsAvailable;
  const status = seatsAvailable === 0 ? 'FULL' : occupancy * 2 >= capacity ? 'MEDIUM' : 'AVAILABLE';
  return {
    status: 'ACTIVE',
    signal,
    lastSeenAt: iso(seenAt),
    lat: fix.lat,
    lng: fix.lng,
    heading: fix.heading,
    speed: fix.speed,
    seatsAvailable,
    availableSeats: seatsAvailable,
    occupancy,
    occupancyStatus: status,
    quickAvailable: isAskable,
  } as const;
}

function howFar(world: World, sighting: Sighting, point: Point) {
  const seconds = isUnsure(world, sighting) ? null : secondsTo(world, sighting, point);
  const distanceKm = Math.round(distanceMeters(sighting.fix, point) / 10) / 100;
  if (seconds === null) return { distanceKm };
  const etaMinutes = arrivalMinutes(seconds);
  return { distanceKm, etaMinutes, etaLabel: `${etaMinutes} min` };
}
