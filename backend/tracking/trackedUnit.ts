import type { TrackedUnit } from '@/domain/corridors';
import { distanceMeters } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';

import { iso } from '../clock';
import type { Fix, Unit } from '../units/unit';
import type { World } from '../world';
import { secondsTo } from './sight';
import type { Sighting } from './sight';

/** A unit as passengers see it; with their own point also how far it is. */
export const trackedUnit = (world: World, sighting: Sighting, point?: Point): TrackedUnit => ({
  ...lastingFields(world, sighting),
  ...movingFields(sighting),
  ...(point && howFar(world, sighting, point)),
});

interface Written {
  lastingKey: string;
  lasting: string;
  movingKey: string;
  fix: Fix;
  json: Buffer;
}
const written = new WeakMap<Unit, Written>();

/** The same as JSON, for everybody. Only what has changed since the last time is written anew. */
export function writeTrackedUnit(world: World, sighting: Sighting): Buffer {
  const { unit, fix, journeyId, direction, hasAir, capacity } = sighting;
  const { code, plate, type, driverId } = unit;
  const name = world.accounts.get(driverId)?.name;
  const lastingKey = [journeyId, direction.id, hasAir, capacity, code, plate, type, name].join();
  const { seenAt, signal, seatsAvailable, isQuick } = sighting;
  const movingKey = [seenAt, signal, seatsAvailable, isQuick].join();

  const known = written.get(unit);
  const isLasting = known?.lastingKey === lastingKey;
  if (isLasting && known.movingKey === movingKey && known.fix === fix) return known.json;
  const lasting = isLasting ? known.lasting : fieldsOf(lastingFields(world, sighting));
  // Joined as texts: to join the records takes longer than to write them.
  const json = Buffer.from(`{${lasting},${fieldsOf(movingFields(sighting))}}`);
  written.set(unit, { lastingKey, lasting, movingKey, fix, json });
  return json;
}

const fieldsOf = (record: object) => JSON.stringify(record).slice(1, -1);

/** What stays as it is from one end of the line to the other. */
function lastingFields(world: World, sighting: Sighting) {
  const { unit, direction, journeyId } = sighting;
  const { trayecto } = direction;
  const { id, code, name, color } = trayecto;
  const [from, to] = [direction.line[0], direction.line.at(-1)];
  const { lat, lng } = sighting.fix;
  return {
    id: unit.id,
    journeyId,
    code: unit.code,
    plate: unit.plate,
    type: unit.type,
    driverId: unit.driverId,
    driverName: world.accounts.get(unit.driverId)?.name ?? '',
    routeId: id,
    routeCode: code,
    routeColor: color,
    route: { id, code, name, color },
    direction: direction.direction,
    activeSession: { direction: direction.direction },
    targetZoneId: direction.zoneId,
    toward: direction.toward,
    comfort: sighting.hasAir ? 'AIR' : 'NO_AIR',
    capacity: sighting.capacity,
    quickPath: [
      {
        id: direction.id,
        polyline: direction.polyline,
        from: from ?? { lat, lng },
        to: to ?? { lat, lng },
      },
    ],
  } satisfies Partial<TrackedUnit>;
}

/** What changes while a unit drives. */
export function movingFields({ fix, seenAt, signal, capacity, seatsAvailable, isQuick }: Sighting) {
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
    quickAvailable: isQuick,
  } as const;
}

export const wholeMinutes = (seconds: number) => Math.ceil(seconds / 60);

function howFar(world: World, sighting: Sighting, point: Point) {
  const seconds = secondsTo(world, sighting, point);
  const distanceKm = Math.round(distanceMeters(sighting.fix, point) / 10) / 100;
  if (seconds === null) return { distanceKm };
  const etaMinutes = wholeMinutes(seconds);
  return { distanceKm, etaMinutes, etaLabel: `${etaMinutes} min` };
}
