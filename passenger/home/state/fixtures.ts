import type { PublishedRoute, TrackedUnit, UnitArrival } from '@/domain/corridors';
import { encodePolyline } from '@/domain/geometry';

import { FIRST_CHOICES } from './choices';
import { type HomeInputs } from './homeState';

/** A straight road of about 4.4 km from west to east, with the passenger at its middle. */

export const NOW = Date.parse('2026-03-02T12:00:00Z');
const LATITUDE = 9.75;
const MIDDLE = -63.17;
const DEGREES_PER_METER = 1 / (111_195 * Math.cos((LATITUDE * Math.PI) / 180));

const at = (metersEast: number, metersNorth = 0) => ({
  lat: LATITUDE + metersNorth / 111_195,
  lng: MIDDLE + metersEast * DEGREES_PER_METER,
});
const ends = [at(-2200), at(2200)];
const east = encodePolyline(ends);
const west = encodePolyline([...ends].reverse());

export const ROUTE = {
  id: 'juncal',
  code: 'J1',
  name: 'Centro → Juncal',
  color: '#F59E0B',
  operationalEnabled: true,
  directions: [
    { id: 'ida', direction: 'IDA', targetZoneId: 'zona-juncal', toward: 'Juncal', polyline: east },
    {
      id: 'vuelta',
      direction: 'VUELTA',
      targetZoneId: 'zona-centro',
      toward: 'Centro',
      polyline: west,
    },
  ],
} as PublishedRoute;

/**
 * A vehicle that drives east and is `meters` past the passenger. A negative number puts it before
 * them.
 */
export const unit = (id: string, meters: number, fields: Partial<TrackedUnit> = {}) =>
  ({
    ...at(meters),
    id,
    code: id.toUpperCase(),
    journeyId: `jornada-${id}`,
    routeId: ROUTE.id,
    direction: 'IDA',
    targetZoneId: 'zona-juncal',
    comfort: 'AIR',
    speed: 8,
    seatsAvailable: 3,
    quickAvailable: true,
    quickPath: [{ id: 'ida', polyline: east, from: at(-2200), to: at(2200) }],
    lastSeenAt: new Date(NOW - 3000).toISOString(),
    ...fields,
  }) as TrackedUnit;

export const arrival = (id: string, etaMinutes: number | null, fields: Partial<UnitArrival> = {}) =>
  ({
    id,
    etaMinutes,
    canReceive: etaMinutes !== null,
    seatsAvailable: 3,
    ...fields,
  }) as UnitArrival;

/**
 * The home's inputs for a passenger `metersNorth` metres north of the road, with these vehicles and
 * arrivals.
 */
export function inputs(
  units: TrackedUnit[],
  arrivals: UnitArrival[],
  { metersNorth = 0, ...changes }: Partial<HomeInputs> & { metersNorth?: number } = {},
): HomeInputs {
  const { lat, lng } = at(0, metersNorth);
  const position = { latitude: lat, longitude: lng };
  return {
    now: NOW,
    isActive: true,
    position,
    location: { status: 'ready', coords: position, label: 'Aquí', accuracy: 8, timestamp: NOW },
    choices: FIRST_CHOICES,
    ...changes,
    answers: {
      flows: { units, flows: [{ id: 'flujo', isNearby: true, route: ROUTE }] },
      approach: { route: ROUTE, accessDirectionId: 'ida', units: arrivals },
      isApproachFormer: false,
      ride: null,
      isRideKnown: true,
      ...changes.answers,
    },
  };
}
