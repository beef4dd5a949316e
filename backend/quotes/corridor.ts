import { nearestOnLine } from '@/domain/geometry';
import type { Place } from '@/domain/geometry';

import { demoDirections, demoZoneId } from '../demo/demoFleet';
import { named } from '../maps/places';
import { endsAt, tripOnLine, withAlong } from '../town/onLine';
import { DIRECTIONS, directionToZone } from '../town/trayectos';
import type { TownDirection } from '../town/trayectos';
import { sightOf } from '../tracking/sight';
import type { Sighting } from '../tracking/sight';
import type { DemoRun, World } from '../world';
import { bestCorridor } from './bestCorridor';
import type { Moment, Passage } from './bestCorridor';
import type { QuoteRequest } from './quoteRequest';

const REACH_METERS = 2500;

interface Ends {
  origin: Place;
  /** Null with a free drop-off. */
  destination: Place | null;
}

export type Corridor = Ends & Passage;

function endsOf(request: QuoteRequest): Ends {
  const { originLat, originLng, originLabel } = request;
  const { destinationLat: lat, destinationLng: lng, destinationLabel: label = '' } = request;
  const isFree = request.flexibleDropoff || lat === undefined || lng === undefined;
  return {
    origin: named({ lat: originLat, lng: originLng, label: originLabel }),
    destination: isFree ? null : named({ lat, lng, label }),
  };
}

/**
 * Where the passenger gets on and off: in the direction of the chosen vehicle, in the requested
 * direction, or else in the one that suits best. The result is 'GONE' if the chosen vehicle is no
 * longer available.
 */
export function corridorFor(
  world: World,
  request: QuoteRequest,
  run: DemoRun | undefined,
  moment: Moment,
): Corridor | null | 'GONE' | 'ENDS_HERE' {
  const ends = endsOf(request);
  if (request.quickUnitId) {
    const chosen = chosenVehicle(world, request, run);
    return chosen ? corridorOrEnd(chosen.direction, ends) : 'GONE';
  }
  if (request.automaticRouteId) {
    const zoneId = request.automaticTargetZoneId;
    const direction = run
      ? demoDirections(run).find((each) => [each.id, demoZoneId(each)].includes(zoneId ?? ''))
      : directionToZone(zoneId);
    const isMeant = direction?.trayecto.id === request.automaticRouteId;
    return isMeant ? corridorOrEnd(direction, ends) : null;
  }
  const corridors = directionsIn(run).flatMap((direction) => corridorOn(direction, ends) ?? []);
  return bestCorridor(world, corridors, request, moment);
}

/** Whether any direction serves the trip, whichever vehicle the passenger has chosen. */
export function isTripServed(request: QuoteRequest, run: DemoRun | undefined): boolean {
  const ends = endsOf(request);
  return directionsIn(run).some((direction) => corridorOn(direction, ends) !== null);
}

const directionsIn = (run: DemoRun | undefined): readonly TownDirection[] =>
  run ? demoDirections(run) : DIRECTIONS;

/**
 * The chosen vehicle, if it still drives in the direction in which it was chosen. Once it has
 * turned, it goes somewhere else.
 */
function chosenVehicle(
  world: World,
  { quickUnitId, quickJourneyId, quickTargetZoneId }: QuoteRequest,
  run: DemoRun | undefined,
): Sighting | undefined {
  const unit = world.units.get(quickUnitId);
  const sighting = unit && sightOf(world, unit);
  if (!sighting) return undefined;
  const { direction, journeyId } = sighting;
  const zoneIds = [direction.zoneId, ...(run ? [demoZoneId(direction)] : [])];
  const isSame =
    (quickJourneyId ?? journeyId) === journeyId &&
    (!quickTargetZoneId || zoneIds.includes(quickTargetZoneId));
  return isSame ? sighting : undefined;
}

/**
 * Like `corridorOn`, but returns 'ENDS_HERE' if a passenger without a destination is at the last
 * stop, because the vehicle goes no further.
 */
function corridorOrEnd(direction: TownDirection, ends: Ends): Corridor | null | 'ENDS_HERE' {
  const { origin, destination } = ends;
  const isNear = nearestOnLine(direction.line, origin).offMeters <= REACH_METERS;
  const hasEnded = !destination && isNear && endsAt(direction, origin);
  return hasEnded ? 'ENDS_HERE' : corridorOn(direction, ends);
}

/** Null when the direction doesn't pass both places in this order. */
function corridorOn(direction: TownDirection, ends: Ends): Corridor | null {
  const { origin, destination } = ends;
  const { line, lengthMeters } = direction;
  const isReached = [origin, destination ?? origin].every(
    (place) => nearestOnLine(line, place).offMeters <= REACH_METERS,
  );
  if (!isReached) return null;
  if (!destination) {
    const pickup = nearestOnLine(line, origin);
    const dropoff = { point: line.at(-1) ?? origin, offMeters: 0, alongMeters: lengthMeters };
    return endsAt(direction, origin) ? null : { ...ends, direction, pickup, dropoff };
  }
  const trip = tripOnLine(line, origin, destination);
  if (!trip) return null;
  const { pickup, dropoff } = trip;
  const [on, off] = [pickup.alongMeters, dropoff.alongMeters];
  return {
    direction,
    origin: withAlong(origin, on),
    destination: withAlong(destination, off),
    pickup: { ...pickup, point: withAlong(pickup.point, on) },
    dropoff: { ...dropoff, point: withAlong(dropoff.point, off) },
  };
}
