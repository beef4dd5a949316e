import type { Region } from '@/device/map/types';
import { type Coordinates, placeOf } from '@/domain/coordinates';
import { regionForPath } from '@/passenger/maps/mapRegions';

import type { HomeState } from './homeState';
import { publishedMapLine } from './routeLines';

/** The region with the walk to where the vehicles pass. Null while either end of it is unknown. */
export function accessRegion({ isLocated, position, shown }: HomeState): Region | null {
  const { accessPoint, walkingLine } = shown;
  return isLocated && accessPoint ? closeRegion([...walkingLine, position, accessPoint]) : null;
}

/** The region with the whole line that the vehicles drive or, without one, with the vehicles. */
export function wayRegion({ demo, shown, lines, units, position }: HomeState): Region | null {
  const way = demo ? publishedMapLine(demo.session.route, shown.demoDirection) : lines[0]?.points;
  const places = units.map(placeOf);
  const points = way && way.length > 1 ? way : places;
  return points.length > 0 ? regionForPath(points, position) : null;
}

const NARROWEST_WALK = 0.006;

/**
 * A region that can be smaller than the usual ones, since a short walk would be hard to see
 * otherwise.
 */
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
