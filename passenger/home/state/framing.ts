import type { Region } from '@/device/map/types';
import type { Coordinates } from '@/passenger/maps/coordinates';
import { regionForPath } from '@/passenger/maps/mapRegions';

import type { HomeState } from './homeState';
import { publishedMapLine } from './routeLines';

/** The walk to where the vehicles pass; null while either end of it is unknown. */
export function accessRegion({ isLocated, position, shown }: HomeState): Region | null {
  const { accessPoint, walkingLine } = shown;
  return isLocated && accessPoint ? closeRegion([...walkingLine, position, accessPoint]) : null;
}

/** The whole way of a trial run, or at least its vehicles. */
export function demoRegion({ demo, shown, units, position }: HomeState): Region | null {
  if (!demo) return null;
  const way = publishedMapLine(demo.session.route, shown.demoDirection);
  const places = units.map(({ lat, lng }) => ({ latitude: lat, longitude: lng }));
  const points = way.length > 1 ? way : places;
  return points.length > 0 ? regionForPath(points, position) : null;
}

const NARROWEST_WALK = 0.006;

/** A walk is short: the usual space round a way would hide it. */
function closeRegion(points: readonly Coordinates[]): Region {
  const { latitude, longitude } = regionForPath(points);
  const span = (axis: keyof Coordinates) => {
    const values = points.map((point) => point[axis]);
    return Math.max(NARROWEST_WALK, 2 * (Math.max(...values) - Math.min(...values)));
  };
  return {
    latitude,
    longitude,
    latitudeDelta: span('latitude'),
    longitudeDelta: span('longitude'),
  };
}
