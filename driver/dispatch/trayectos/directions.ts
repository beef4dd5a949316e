import { type Coordinates, metersBetween } from '@/domain/coordinates';
import type { WorkZone } from '@/driver/journey/workZones';

import { decodePolyline } from './lines';
import { type Trayecto, trayectoDisplayEndpoints } from './trayectos';

/** Each trayecto with the two directions in which it can be driven. */

export interface DirectionChoice {
  id: 'OUTBOUND' | 'RETURN';
  /** The place where this direction ends. */
  name: string;
  from: string;
  /** Null if the driver can't work in this direction. */
  zone: WorkZone | null;
}

type Known = Partial<Trayecto> | null | undefined;

export function trayectoDirectionChoices(
  trayecto: Known,
  zones: readonly WorkZone[],
): DirectionChoice[] {
  if (!trayecto) return [];
  const { origin, destination } = trayectoDisplayEndpoints(trayecto);
  const [outbound, back] = hasAuthorizations(zones)
    ? authorizedPair(trayecto, zones)
    : guessedPair(trayecto, zones, { origin, destination });
  return [
    { id: 'OUTBOUND', name: destination, from: origin, zone: outbound },
    { id: 'RETURN', name: origin, from: destination, zone: back },
  ];
}

/** The zone at the trayecto's destination. */
export function workZoneForTrayecto(trayecto: Known, zones: readonly WorkZone[]): WorkZone | null {
  if (!trayecto || zones.length === 0) return null;
  if (hasAuthorizations(zones)) {
    return authorizedZones(trayecto, zones, 'OUTBOUND')[0] ?? null;
  }
  const pair = geometryZones(trayecto, zones);
  if (pair) return pair.destination;

  const destination = normalize(trayecto.destination);
  const name = normalize(trayecto.name);
  const isNamed = (zone: WorkZone) =>
    normalize(zone.name) === destination || normalize(zone.code) === destination;
  const isAlike = (zone: WorkZone) => {
    const place = normalize(zone.name);
    const overlaps = destination && (destination.includes(place) || place.includes(destination));
    return place && (overlaps || name.endsWith(place));
  };
  return (destination && zones.find(isNamed)) || zones.find(isAlike) || null;
}

const hasAuthorizations = (zones: readonly WorkZone[]) =>
  zones.some(({ authorizedRouteId }) => authorizedRouteId);

export const authorizedZones = (
  trayecto: Known,
  zones: readonly WorkZone[],
  direction?: WorkZone['authorizedDirection'],
) =>
  zones.filter(
    (zone) =>
      zone.remote &&
      zone.authorizedRouteId === trayecto?.id &&
      (!direction || zone.authorizedDirection === direction),
  );

type Pair = [outbound: WorkZone | null, back: WorkZone | null];

/**
 * Returns both directions or neither. With two zones for one direction, it wouldn't be clear where
 * the unit goes.
 */
function authorizedPair(trayecto: Known, zones: readonly WorkZone[]): Pair {
  const outbound = authorizedZones(trayecto, zones, 'OUTBOUND');
  const back = authorizedZones(trayecto, zones, 'RETURN');
  const [there, home] = [outbound[0], back[0]];
  const isPair =
    outbound.length === 1 &&
    back.length === 1 &&
    there?.id !== home?.id &&
    there?.corridorId === home?.corridorId;
  return isPair && there && home ? [there, home] : [null, null];
}

/**
 * For zones that don't say which trayecto they belong to. Finds them by their places, or else by
 * their names.
 */
function guessedPair(
  trayecto: Known,
  zones: readonly WorkZone[],
  ends: { origin: string; destination: string },
): Pair {
  const pair = geometryZones(trayecto, zones);
  const end = pair?.destination ?? workZoneForTrayecto(trayecto, zones);
  const pool = zones.filter(
    ({ remote, corridorId }) => remote && corridorId && corridorId === end?.corridorId,
  );
  const outbound =
    pair?.destination ?? zoneNamed(pool, ends.destination) ?? (end?.remote ? end : null);
  const back = pair?.origin ?? zoneNamed(pool, ends.origin);
  return [outbound, back === outbound ? null : back];
}

function zoneNamed(pool: readonly WorkZone[], place: string): WorkZone | null {
  const wanted = normalize(place);
  if (!wanted) return null;
  const same = pool.find(
    (zone) => normalize(zone.name) === wanted || normalize(zone.code) === wanted,
  );
  const alike = pool.find((zone) => {
    const name = normalize(zone.name);
    return name.length >= 3 && (name.includes(wanted) || wanted.includes(name));
  });
  return same ?? alike ?? null;
}

const LOOP_METERS = 300;
const USUAL_RADIUS_METERS = 350;

/**
 * The pair of zones in one corridor whose centres are at the two ends of the line, if there is
 * exactly one.
 */
function geometryZones(trayecto: Known, zones: readonly WorkZone[]) {
  const line = decodePolyline(trayecto?.polyline);
  const [first, last] = [line[0], line.at(-1)];
  if (!first || !last || line.length < 2 || metersBetween(first, last) < LOOP_METERS) return null;

  const [starts, ends] = [zonesNear(first, zones), zonesNear(last, zones)];
  const pairs = starts.flatMap((origin) =>
    ends
      .filter((zone) => zone !== origin && zone.corridorId === origin.corridorId)
      .map((destination) => ({ origin, destination })),
  );
  return pairs.length === 1 ? pairs[0] : null;
}

const zonesNear = (end: Coordinates, zones: readonly WorkZone[]) =>
  zones.filter(({ remote, enabled, corridorId, centerLat, centerLng, radiusMeters }) => {
    if (!remote || !enabled || !corridorId) return false;
    if (!Number.isFinite(centerLat) || !Number.isFinite(centerLng)) return false;
    const centre = { latitude: Number(centerLat), longitude: Number(centerLng) };
    const radius = Math.min(500, Math.max(50, radiusMeters || USUAL_RADIUS_METERS));
    return metersBetween(end, centre) <= radius;
  });

/** Lower case without accents or punctuation, for comparing names that people have typed. */
const normalize = (value: unknown) =>
  String(value ?? '')
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
    .replace(/[^a-z\d]+/g, ' ')
    .trim();
