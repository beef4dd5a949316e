import type {
  PublishedDirection,
  PublishedRoute,
  Trayecto as TrayectoRecord,
} from '@/domain/corridors';
import { nearestOnLine, pointAlong } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';

import { labelOf, PLACES, pointOf, streetNear } from '../maps/places';
import type { TownPlace } from '../maps/places';
import { townPace } from './townLife';
import type { TownLife } from './townLife';
import { directionsOf } from './trayectos';
import type { TownDirection, Trayecto } from './trayectos';

const STOP_METERS = 400;
const SECTOR_METERS = 450;
const BETWEEN_STOPS_METERS = 250;

const placesAlong = ({ line }: Trayecto, kind: TownPlace['kind'], withinMeters: number) =>
  PLACES.filter((place) => place.kind === kind)
    .map((place) => ({ place, ...nearestOnLine(line, pointOf(place)) }))
    .filter(({ offMeters }) => offMeters <= withinMeters)
    .toSorted((a, b) => a.alongMeters - b.alongMeters);

interface TownStop extends Point {
  id: string;
  name: string;
  address: string;
  alongMeters: number;
}

/** The stops of a trayecto: both ends, and well-known places on the way. */
function stopsAlong(trayecto: Trayecto): TownStop[] {
  const { origin, destination, lengthMeters } = trayecto;
  const known = placesAlong(trayecto, 'point_of_interest', STOP_METERS)
    .map(({ place, alongMeters }) => ({ name: place.name, alongMeters }))
    .filter(({ alongMeters }, index, all) => {
      const before = all[index - 1]?.alongMeters ?? 0;
      return (
        alongMeters - before >= BETWEEN_STOPS_METERS &&
        lengthMeters - alongMeters >= BETWEEN_STOPS_METERS
      );
    });
  return [
    { name: origin, alongMeters: 0 },
    ...known,
    { name: destination, alongMeters: lengthMeters },
  ].map(({ name, alongMeters }, index) => {
    const point = pointAlong(trayecto.line, alongMeters);
    return {
      id: `parada-${trayecto.code.toLowerCase()}-${index + 1}`,
      name,
      // Where to wait. The place that the stop is named after may be some blocks away. The street is
      // enough, since the rest of the label often repeats the stop's name.
      address: streetNear(point)?.name ?? labelOf(point),
      alongMeters,
      ...point,
    };
  });
}

interface Sights {
  stops: TownStop[];
  sectors: string[];
}

const sights = new Map<string, Sights>();
/** The well-known places along a trayecto. They never change, so they are looked up once. */
const sightsOf = (trayecto: Trayecto): Sights => {
  const known = sights.get(trayecto.id) ?? {
    stops: stopsAlong(trayecto),
    sectors: placesAlong(trayecto, 'neighborhood', SECTOR_METERS).map(({ place }) => place.name),
  };
  sights.set(trayecto.id, known);
  return known;
};

/** A trayecto, as drivers get it. */
export const trayectoRecord = (trayecto: Trayecto): TrayectoRecord => ({
  id: trayecto.id,
  code: trayecto.code,
  name: trayecto.name,
  origin: trayecto.origin,
  destination: trayecto.destination,
  color: trayecto.color,
  polyline: trayecto.polyline,
  distanceKm: Math.round(trayecto.lengthMeters / 100) / 10,
});

/** A trayecto, as passengers get it: also with its stops, its fares and the number of vehicles. */
export function publishedRoute(
  life: TownLife,
  trayecto: Trayecto,
  activeUnits: number,
): PublishedRoute {
  const { id, lengthMeters } = trayecto;
  const { stops, sectors } = sightsOf(trayecto);
  const minutes = (meters: number) => Math.ceil(meters / townPace(life) / 60);
  const published = (direction: TownDirection): PublishedDirection => ({
    id: direction.id,
    direction: direction.direction,
    targetZoneId: direction.zoneId,
    toward: direction.toward,
    polyline: direction.polyline,
    fareUsdCents: trayecto.fareUsdCents,
    distanceMeters: Math.round(direction.lengthMeters),
    durationSeconds: Math.round(direction.lengthMeters / townPace(life)),
  });
  return {
    ...trayectoRecord(trayecto),
    durationMinutes: minutes(lengthMeters),
    activeUnits,
    operationalEnabled: true,
    sectors,
    stops: stops.map(({ alongMeters, ...stop }) => ({
      ...stop,
      etaMinutes: minutes(alongMeters),
    })),
    directions: directionsOf(id).map(published) as [PublishedDirection, PublishedDirection],
  };
}
